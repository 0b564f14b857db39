// What other features may use of the bill views.
export type { AddressPatch, BillsViewParams } from './address/BillsViewParams.ts';
export { billPeriodText } from './address/billPeriodText.ts';
export { billViewLabel } from './address/billViewLabel.ts';
export { type BillViewType, type ExplorerPeriod, explorerPeriod } from './address/explorerPeriod.ts';
export { periodParams } from './address/periodParams.ts';
export { urlPeriod } from './address/urlPeriod.ts';
export { usePatchParams } from './address/usePatchParams.ts';
export { DBillDailyTrendCard, type DBillDailyTrendCardProps } from './cards/DBillDailyTrendCard.tsx';
export { DailyBillingUnavailable } from './cards/DailyBillingUnavailable.tsx';
