const ZONED = /^\d{4}-\d\d-\d\dT\d\d:\d\d(:\d\d(\.\d+)?)?[+-]\d\d:\d\d$/;
/** Whoever leaves these out says yes. */
const DENIED = new Set(['active', 'exist', 'hasResourceBill', 'isFilterSupported']);
const isEmpty = (value: unknown) =>
  value === 0 || value === '' || value === false || value === null || (Array.isArray(value) && value.length === 0);

/**
 * The same answer as engines write it that leave out what is empty, send null for the lists of a whole answer, and know
 * no time zone but UTC.
 */
export function sparseAnswer(value: unknown, depth = 0): unknown {
  if (typeof value === 'string') return ZONED.test(value) ? new Date(value).toISOString() : value;
  if (Array.isArray(value)) return value.map(entry => sparseAnswer(entry, depth + 1));
  if (typeof value !== 'object' || value === null) return value;
  const fields = Object.entries(value)
    // What is filed under a user's word or a date is no field: it stays, empty or not.
    .filter(
      ([name, field]) =>
        !isEmpty(field) || DENIED.has(name) || !/^[a-z]\w*$/i.test(name) || (depth === 0 && Array.isArray(field)),
    )
    .map(([name, field]) => [name, isEmpty(field) && Array.isArray(field) ? null : sparseAnswer(field, depth + 1)]);
  return Object.fromEntries(fields);
}
