import { writtenNumber } from '#common/typedNumber.ts';
import type { ResellerPeriod } from '#page/api/ResellerService.ts';
import { i18n } from '#page/config/i18n.ts';

/** By how much a period multiplies the list price, as its field takes it. */
export const factorText = ({ factor }: Pick<ResellerPeriod, 'factor'>): string =>
  `×${writtenNumber(factor, i18n.language)}`;
