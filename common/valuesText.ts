/** The values of a filter. What has none, such as costs without a region, is chosen by an empty one. */
export const valuesText = (values: readonly string[] | null | undefined, joint = '、'): string =>
  (values ?? []).map(value => value || '—').join(joint);
