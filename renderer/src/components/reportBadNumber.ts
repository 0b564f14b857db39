/** Points at a number field whose text is no number, such as "12e", and says why. */
export function reportBadNumber(container: Element): boolean {
  const bad = [...container.querySelectorAll('input')].find(({ validity }) => validity.customError);
  bad?.reportValidity();
  return bad !== undefined;
}
