/** Points at a number field whose text is no number, such as "12e": such a field reads as empty, so 0 would be saved. */
export function reportBadNumber(container: Element): boolean {
  const bad = [...container.querySelectorAll('input')].find(({ validity }) => validity.badInput);
  bad?.reportValidity();
  return bad !== undefined;
}
