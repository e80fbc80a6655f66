/** Takes what is being typed before something is done that would leave the focus in its field, or change what it is for. */
export function finishTyping(): void {
  if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
}
