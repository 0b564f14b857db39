/** The options, and before them what is chosen but not offered any more: it can still be seen, and taken out. */
export function withChosen<Option extends { value: string }>(
  options: readonly Option[],
  chosen: readonly string[],
  optionOf: (value: string) => Option,
): readonly Option[] {
  const known = new Set(options.map(({ value }) => value));
  const missing = chosen.filter(value => value !== '' && !known.has(value));
  return missing.length > 0 ? [...missing.map(optionOf), ...options] : options;
}
