// What other features use of the bill views.

export { DBillDailyTrendCard } from './cards/DBillDailyTrendCard.tsx';
export { BillMetricSwitch } from './controls/BillMetricSwitch.tsx';
