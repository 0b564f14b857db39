const KB = 1024;
const UNITS = ['KB', 'MB', 'GB'];

/** A size in bytes as people read it; what isn't a number stays as it is. */
export function formatBytes(size: number | string | null | undefined): string {
  const bytes = Number(size);
  if (!Number.isFinite(bytes)) return String(size ?? '') || '—';
  if (bytes < KB) return `${bytes} B`;
  const power = Math.min(Math.floor(Math.log2(bytes) / 10), UNITS.length);
  return `${(bytes / KB ** power).toFixed(1)} ${UNITS[power - 1]}`;
}
