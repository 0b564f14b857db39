import type { ReactNode } from 'react';
import type { ChargeType } from '../days/anomalyRange.ts';

/** What is charged by use beside the subscriptions, or above them in a narrow window. */
export function ChargeColumns({ children }: { children: (chargeType: ChargeType) => ReactNode }) {
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] items-start gap-3 min-[1280px]:grid-cols-[repeat(2,minmax(0,1fr))]">
      {children('onDemand')}
      {children('subscription')}
    </div>
  );
}
