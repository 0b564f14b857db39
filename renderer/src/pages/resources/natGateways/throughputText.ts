/** Bits per second, always in Mbps, so that gateways compare at a glance. */
export const throughputText = (bits: number): string => `${(bits / 1_000_000).toFixed(2)} Mbps`;
