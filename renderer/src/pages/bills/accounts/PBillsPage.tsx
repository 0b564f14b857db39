import { lazy, Suspense } from 'react';
import { useSearchParams } from 'react-router';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { PBillExplorer } from './PBillExplorer.tsx';

const PBillAiUsage = lazy(async () => ({ default: (await import('../aiUsage/PBillAiUsage.tsx')).PBillAiUsage }));
const PBillDashboard = lazy(async () => ({ default: (await import('./PBillDashboard.tsx')).PBillDashboard }));

/** The bill of all cloud accounts together. */
export function PBillsPage() {
  const [params] = useSearchParams();
  const tab = params.get('tab') ?? 'overview';
  // One place for both, so that going from one to the other keeps what was read and chosen.
  if (tab !== 'aiUsage' && tab !== 'dashboard') return <PBillExplorer briefMode={tab === 'overview'} />;
  return <Suspense fallback={<LoadingState />}>{tab === 'aiUsage' ? <PBillAiUsage /> : <PBillDashboard />}</Suspense>;
}
