import type { ResellerPeriod } from '#page/api/ResellerService.ts';

/** By how much a period multiplies the list price. */
export const factorText = ({ factor }: Pick<ResellerPeriod, 'factor'>): string => `×${factor}`;
