// The views that stand under the tabs of a bill. They are made of the bill views' own parts, so they are loaded when they
// are first shown: otherwise each feature would wait for the other.
import { lazy } from 'react';

export const AnomalyTab = lazy(async () => ({ default: (await import('./account/AnomalyTab.tsx')).AnomalyTab }));
export const DBillAnomalyTab = lazy(async () => ({
  default: (await import('./organisation/DBillAnomalyTab.tsx')).DBillAnomalyTab,
}));
