/** The values of a list as it is typed or pasted. */
export const typedValues = (text: string): string[] => [
  ...new Set(
    text
      .split(/[,，、;；\t\n]/)
      .map(value => value.trim())
      .filter(Boolean),
  ),
];
