/**
 * Whether a refresh that came to its end also brought data. Refreshing never rejects in the page's queries: `refresh`
 * of `useAsyncData` answers false, `refetch` of a query a state that tells of the error.
 */
export function refreshSucceeded(outcome: unknown): boolean {
  if (Array.isArray(outcome)) return outcome.every(refreshSucceeded);
  if (typeof outcome === 'object' && outcome !== null && 'isError' in outcome) return outcome.isError !== true;
  return outcome !== false;
}
