/*
 * Stacks one entry for each unit, with the figure on top and the unit in small print under it. On
 * request the change, curr minus prev, stands before the unit; NumberDelta draws nothing for a
 * change that is next to none.
 */
import type { UnitValue } from '#common/billRecords.ts';
import { NumberDelta } from './NumberDelta.tsx';
import { numberText } from '#common/numberText.ts';

interface UnitStackProps {
  units: readonly UnitValue[];
  /** Shows what has changed since the period before. */
  withDelta?: boolean;
  /**
   * The most decimals of the figure alone: with 2, the change under it may still show 4.
   */
  decimals?: number;
}

/** Quantities or prices, one for each unit. */
export function UnitStack({ units, withDelta = false, decimals = 4 }: UnitStackProps) {
  return (
    <span className="tnum inline-flex flex-col items-end gap-1 align-middle">
      {units.map(({ unit, curr, prev }, index) => (
        <span key={index} className="flex flex-col items-end leading-[17px]">
          <span>{numberText(curr, { maximumFractionDigits: decimals })}</span>
          <span className="flex gap-1.5 text-[11px] leading-[14px] font-medium">
            {withDelta && <NumberDelta difference={curr - prev} />}
            <span className="max-w-40 truncate font-normal text-muted-foreground" title={unit}>
              {unit}
            </span>
          </span>
        </span>
      ))}
    </span>
  );
}
