import { useTranslation } from 'react-i18next';
import { allocatedPercent, isFullyAllocated, pctOf, type UnitShare } from '#common/allocationMapping.ts';
import { percentText } from '#common/percentText.ts';
import type { NamedUnit } from '#common/namedUnits.ts';
import { cn } from '#page/components/classNames.ts';
import { PathName } from '#page/components/PathName.tsx';
import { WithTooltip } from '#page/components/WithTooltip.tsx';
import { unitColor } from '../units.ts';
import { UnitDot } from './UnitDot.tsx';

interface SharesProps {
  units: readonly NamedUnit[];
  shares: readonly UnitShare[];
}

/** Who bears a row, on one line. */
export function SharesView({ units, shares }: SharesProps) {
  const { t } = useTranslation('bills');
  // Mounted cost centres are named by the share alone.
  const nameOf = ({ unitId, unitName }: UnitShare) =>
    units.find(({ id }) => id === unitId)?.name ?? (unitName?.replace(/^\/+/, '') || unitId);
  const [first] = shares;
  if (!first) {
    return (
      <span className="rounded-full border border-dashed border-muted-foreground/60 px-2 text-[11px] leading-[18px] text-muted-foreground">
        {t('allocation.edit.unallocated')}
      </span>
    );
  }
  const full = isFullyAllocated(shares);
  if (shares.length === 1 && full) {
    return (
      <span className="flex min-w-0 items-center gap-2">
        <UnitDot color={unitColor(units, first.unitId)} />
        <PathName name={nameOf(first)} />
      </span>
    );
  }
  const largest = shares.reduce((most, share) => (share.coverage > most.coverage ? share : most));
  const left = (100 - allocatedPercent(shares)).toFixed(2);
  return (
    <WithTooltip
      tip={
        <span className="flex flex-col gap-0.5">
          {shares.map(share => (
            <span key={share.unitId} className="flex items-center gap-2">
              <UnitDot color={unitColor(units, share.unitId)} />
              <span className="min-w-0 flex-1">{nameOf(share)}</span>
              <span className="tnum">{percentText(share.coverage * 100)}</span>
            </span>
          ))}
          {!full && <span className="text-warning">{t('allocation.edit.left', { pct: left })}</span>}
        </span>
      }
    >
      <span className="flex min-w-0 items-center gap-2">
        <SharesBar units={units} shares={shares} className="h-1.5 w-14 shrink-0" />
        <PathName name={nameOf(largest)} />
        <span className="tnum shrink-0 text-caption text-muted-foreground">{`+${shares.length - 1}`}</span>
        {!full && <span aria-hidden className="size-1.5 shrink-0 rounded-full bg-warning" />}
      </span>
    </WithTooltip>
  );
}

/** The shares as parts of a bar; what they leave stays empty. */
export function SharesBar({ units, shares, className }: SharesProps & { className: string }) {
  return (
    <span aria-hidden className={cn('flex overflow-hidden rounded-full bg-foreground/10', className)}>
      {shares.map(share => (
        <span
          key={share.unitId}
          className="h-full shrink-0"
          style={{ width: `${pctOf(share)}%`, background: unitColor(units, share.unitId) }}
        />
      ))}
    </span>
  );
}
