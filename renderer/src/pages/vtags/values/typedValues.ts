const valuesBetween =
  (marks: RegExp) =>
  (text: string): string[] => [
    ...new Set(
      text
        .split(marks)
        .map(value => value.trim())
        .filter(Boolean),
    ),
  ];

/** The values of a list as it is typed or pasted. */
export const typedValues = valuesBetween(/[,，、;；\t\n]/);

/** The same where a comma may be a part of a value: "Research, Inc.". */
export const listedValues = valuesBetween(/[;；\t\n]/);
