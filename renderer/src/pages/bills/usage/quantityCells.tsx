import type { List, UnitValue } from '#common/billRecords.ts';
import { NoValue } from '#page/components/NoValue.tsx';
import { UnitStack } from './UnitStack.tsx';

interface Quantities {
  priceByUnit?: List<UnitValue>;
  usageByUnit?: List<UnitValue>;
  runningPeriodByUnit?: List<UnitValue>;
}

/** What one unit costs. */
export function UnitPrices({ of }: { of: Quantities | undefined }) {
  const units = (of?.priceByUnit ?? []).filter(({ curr }) => curr !== 0);
  return units.length ? <UnitStack units={units} decimals={6} /> : <NoValue />;
}

/** How much was used; what has no quantity shows how long it ran. */
export function UsedUnits({ of, withDelta }: { of: Quantities | undefined; withDelta: boolean }) {
  const units = of?.usageByUnit?.length ? of.usageByUnit : of?.runningPeriodByUnit;
  return units?.length ? <UnitStack units={units} withDelta={withDelta} /> : <NoValue />;
}
