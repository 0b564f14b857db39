import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { UnitShare } from '#common/allocationMapping.ts';
import { percentText } from '#common/percentText.ts';
import { Badge } from '#page/components/Badge.tsx';
import { cn } from '#page/components/classNames.ts';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { PathName } from '#page/components/PathName.tsx';

/** Given by rank within one group; elsewhere a cost centre's colour comes from its place in the tree. */
const UNIT_PALETTE = [
  '#378ADD',
  '#1D9E75',
  '#7F77DD',
  '#D85A30',
  '#D4537E',
  '#BA7517',
  '#639922',
  '#85B7EB',
  '#5DCAA5',
  '#AFA9EC',
];
const MAX_LEGEND = 6;

interface RankedShare {
  id: string;
  name: string;
  coverage: number;
  color: string;
}

/** Which cost centres share one group, the largest first. What nobody bears stays empty in the bar. */
export function UnitProportionDetail({ shares }: { shares: readonly UnitShare[] }) {
  const { t } = useTranslation('bills');
  const [open, setOpen] = useState(false);
  const ranked: RankedShare[] = shares
    .filter(({ coverage }) => coverage > 0)
    .toSorted((one, other) => other.coverage - one.coverage)
    .map(({ unitId, unitName, coverage }, rank) => ({
      id: `${unitId} ${rank}`,
      name: unitName || unitId,
      coverage,
      color: UNIT_PALETTE[rank % UNIT_PALETTE.length]!,
    }));
  if (ranked.length === 0) return <span className="text-muted-foreground">{'—'}</span>;
  const more = ranked.length - MAX_LEGEND;
  return (
    <div className="w-[210px] max-w-full">
      <ProportionBar shares={ranked} className="h-2" />
      <ul className="mt-1.5">
        {ranked.slice(0, MAX_LEGEND).map(share => (
          <ShareLine key={share.id} share={share} />
        ))}
      </ul>
      <button type="button" className="text-caption text-brand hover:underline" onClick={() => setOpen(true)}>
        {more > 0 ? t('allocation.moreUnits', { count: more }) : t('allocation.viewAll')}
      </button>
      <Dialog open={open} onOpenChange={setOpen}>
        <DialogContent aria-describedby={undefined}>
          <DialogHeader>
            <DialogTitle className="flex items-center gap-2">
              {t('allocation.mappingDetail')}
              <Badge variant="secondary">{ranked.length}</Badge>
            </DialogTitle>
          </DialogHeader>
          <DialogBody className="flex flex-col gap-3">
            <ProportionBar shares={ranked} className="h-2.5 shrink-0" />
            <ul className="max-h-[56vh] overflow-y-auto">
              {ranked.map(share => (
                <li key={share.id} className="border-t border-rule py-1.5 first:border-0">
                  <ShareLine as="div" share={share} />
                  <ProportionBar shares={[share]} className="mt-1 h-1" />
                </li>
              ))}
            </ul>
          </DialogBody>
        </DialogContent>
      </Dialog>
    </div>
  );
}

function ShareLine({ share, as: Line = 'li' }: { share: RankedShare; as?: 'li' | 'div' }) {
  return (
    <Line className="flex items-center gap-2 text-caption">
      <span aria-hidden className="size-2 shrink-0 rounded-[2px]" style={{ background: share.color }} />
      <PathName name={share.name} className="flex-1" />
      <span className="tnum text-muted-foreground">{percentText(share.coverage * 100)}</span>
    </Line>
  );
}

function ProportionBar({ shares, className }: { shares: readonly RankedShare[]; className: string }) {
  return (
    <div className={cn('flex overflow-hidden rounded-full bg-foreground/10', className)}>
      {shares.map(({ id, name, coverage, color }) => (
        <span
          key={id}
          title={`${name} · ${percentText(coverage * 100)}`}
          className="h-full shrink-0"
          style={{ width: `${coverage * 100}%`, background: color }}
        />
      ))}
    </div>
  );
}
