/** Names currencies in a language; a code without a name is its own. */
export function currencyNames(language: string): (code: string) => string {
  const names = new Intl.DisplayNames(language, { type: 'currency', fallback: 'code' });
  return code => {
    try {
      return names.of(code) ?? code;
    } catch {
      return code;
    }
  };
}
