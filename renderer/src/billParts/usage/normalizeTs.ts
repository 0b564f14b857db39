/** The point of a time axis to which a usage timestamp belongs. */
export function normalizeTs(timestamp: string, granularity: string): string {
  return timestamp.slice(0, granularity === 'monthly' ? 7 : 10);
}
