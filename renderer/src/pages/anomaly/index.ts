// What other features may use of anomaly detection.

export { PBillSavedAnomalies } from './PBillSavedAnomalies.tsx';
