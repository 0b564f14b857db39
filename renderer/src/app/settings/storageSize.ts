/**
 * Formats a byte count as MB or GB, with 1024-based units.
 */
const MIB = 1024 ** 2;
const GIB = 1024 ** 3;

export function storageSize(bytes: number): string {
  if (bytes === 0) return '0 MB';
  if (bytes >= GIB) return `${(bytes / GIB).toFixed(1)} GB`;
  // One byte would round to 0.0, so 0.1 is the least shown for a size above zero.
  return `${Math.max(0.1, bytes / MIB).toFixed(1)} MB`;
}
