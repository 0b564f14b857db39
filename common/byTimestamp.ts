interface Dated {
  timestamp: string;
}

/** For sorting, earliest first. Days and months are written so that their texts stand in their order. */
export const byTimestamp = (one: Dated, other: Dated): number =>
  Number(one.timestamp > other.timestamp) - Number(one.timestamp < other.timestamp);
