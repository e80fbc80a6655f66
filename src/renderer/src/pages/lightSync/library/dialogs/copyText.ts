/** Some pages may not use the clipboard; a selected text can be copied nevertheless. */
export async function copyText(text: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
  } catch {
    const field = document.createElement('textarea');
    field.value = text;
    // Inside the dialog, which does not let go of the focus.
    const around = document.activeElement?.parentElement ?? document.body;
    const focused = document.activeElement as HTMLElement | null;
    around.append(field);
    field.select();
    document.execCommand('copy');
    field.remove();
    focused?.focus();
  }
}
