/** What was typed, as it is looked for: in lower case, without the spaces around it. */
export function normalizeSearchQuery(text: string): string {
  return text.trim().toLowerCase();
}
