import type { UtilMetric } from '#common/inventoryRecords.ts';
import { PctCell } from './PctCell.tsx';

/** One of several figures of use under each other. */
export function PctRow({ label, util }: { label: string; util: UtilMetric | undefined }) {
  return (
    <span className="flex items-center gap-2 leading-3.5">
      <span className="w-7 text-[10px] tracking-[0.04em] text-muted-foreground uppercase">{label}</span>
      <PctCell util={util} />
    </span>
  );
}
