/** A language's name in the language of the page; a code that has none stays as it is. */
export function displayLanguage(code: string): string {
  try {
    const names = new Intl.DisplayNames(document.documentElement.lang || undefined, { type: 'language' });
    return names.of(code) ?? code;
  } catch {
    return code;
  }
}
