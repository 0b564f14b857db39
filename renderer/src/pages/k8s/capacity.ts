const GIB = 1024 ** 3;
const TIB = 1024 ** 4;

const halfUp = (value: number) => Math.round(value * 10) / 10;

export function formatCores(cores: number): string {
  const rounded = halfUp(cores);
  return Number.isInteger(rounded) ? String(rounded) : rounded.toFixed(1);
}

export function formatMem(bytes: number): string {
  if (bytes >= TIB) return `${(bytes / TIB).toFixed(1)} TiB`;
  const gib = bytes / GIB;
  return `${gib >= 10 ? Math.round(gib) : gib.toFixed(1)} GiB`;
}

/** "3.5 / 4", or one figure where nothing is kept back. */
export function formatCoresPair(allocated: number, capacity: number): string {
  return capacity > allocated ? `${formatCores(allocated)} / ${formatCores(capacity)}` : formatCores(allocated);
}

/** Both in the unit of the larger: "0.5 / 2.0 TiB". */
export function formatMemPair(allocated: number, capacity: number): string {
  if (capacity <= allocated) return formatMem(allocated);
  const [unit, name] = capacity >= TIB ? [TIB, 'TiB'] : [GIB, 'GiB'];
  const figure = (bytes: number) => {
    const value = bytes / unit;
    return unit === TIB || value < 10 ? value.toFixed(1) : String(Math.round(value));
  };
  return `${figure(allocated)} / ${figure(capacity)} ${name}`;
}

/** Of what pods can have; none where that is nothing. */
export const usedPart = (usage: number, allocatable: number): number | undefined =>
  allocatable > 0 ? usage / allocatable : undefined;
