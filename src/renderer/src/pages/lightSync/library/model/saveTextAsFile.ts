/** Hands a text to the browser's download. */
export function saveTextAsFile(text: string, name: string, type: string): void {
  const address = URL.createObjectURL(new Blob([text], { type }));
  const link = document.createElement('a');
  link.href = address;
  link.download = name;
  link.click();
  // The download has its own hold of the text once it has begun.
  setTimeout(() => URL.revokeObjectURL(address), 10_000);
}
