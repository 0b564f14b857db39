// What other features may use of anomaly detection.

export { AnomalyCard } from './AnomalyCard.tsx';
export { AnomalyTab, DBillAnomalyTab } from './anomalyTabs.ts';
export { AnomalyChart } from './chart/AnomalyChart.tsx';
export { normalizeAnomalySummary } from './days/anomalySummary.ts';
export { type AnomalyExtData, buildAnomalyExtData } from './days/buildAnomalyExtData.ts';
export { nothingFlagged } from './nothingFlagged.ts';
export { PBillSavedAnomalies } from './PBillSavedAnomalies.tsx';
