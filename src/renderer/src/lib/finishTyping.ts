/** Takes what is being typed before something is done that would leave the focus in its field, or change what it is for. */
export function finishTyping(): void {
  const focused = document.activeElement;
  if (focused instanceof HTMLElement && focused.matches('input, textarea')) focused.blur();
}
