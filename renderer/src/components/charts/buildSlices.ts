export interface DonutDatum {
  name: string;
  value: number;
  /** The amount of the period before. */
  prev?: number | undefined;
}

export interface DonutSlice extends DonutDatum {
  /** Stands for the parts that were folded. */
  isOther?: boolean;
}

const MAX_SLICES = 11;

/** The parts, largest first; from two too many on, the small ones become one. */
export function buildSlices(data: readonly DonutDatum[], othersLabel: string): DonutSlice[] {
  const parts = data.toSorted((one, other) => other.value - one.value);
  if (parts.length <= MAX_SLICES + 1) return parts;
  const rest = parts.slice(MAX_SLICES);
  const previous = rest.map(part => part.prev).filter(prev => typeof prev === 'number');
  const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);
  const others: DonutSlice = { name: othersLabel, value: sum(rest.map(part => part.value)), isOther: true };
  if (previous.length) others.prev = sum(previous);
  return [...parts.slice(0, MAX_SLICES), others];
}
