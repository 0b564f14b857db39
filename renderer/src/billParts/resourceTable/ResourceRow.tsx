/*
 * Draws one table row: an optional tick button, the running number, the resource, one cell per
 * requested dimension, last month's value and the control the caller passes as children. Which
 * cells appear is decided by props that must be alike for all rows of a table, because the cells
 * have to line up with its header. Selection belongs to the caller; the only state used here is
 * the copied mark of the resource cell.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { Dimension, List } from '#common/billRecords.ts';
import { cn } from '#page/components/classNames.ts';
import { CopyMark } from '#page/components/CopyMark.tsx';
import { displayKey } from '#page/components/displayKey.ts';
import { TickBox } from '#page/components/pickerParts.tsx';
import { useCopy } from '#page/components/useCopy.ts';

/** A resource of an account, or one combination of its dimensions. */
export interface ResourceTableRow {
  mrn: string;
  /**
   * May be empty; the cell then shows the mrn, and the tick button is named after the dimensions.
   */
  resourceId: string;
  alias: string;
  dimList: List<Dimension>;
  lastMonth?: string;
}

interface ResourceRowProps {
  row: ResourceTableRow;
  /** Counted over all pages. */
  number: number;
  selected: boolean;
  /** Absent where nothing can be selected. */
  onToggle: (() => void) | undefined;
  /** The row belongs to the list before, which is being replaced, and can't be chosen. */
  earlier: boolean;
  byDimList: boolean;
  /**
   * The names set the cells and their order; a name missing from the row's dimList gives a dash
   * instead of shifting the cells.
   */
  dims: readonly string[];
  /**
   * Tells whether the column exists, so a row without a value still gets its cell, with a dash.
   */
  hasLastMonth: boolean;
  valueClassName: string;
  /** The control that shows and sets the row's value. */
  children: ReactNode;
}

export function ResourceRow({
  row,
  number,
  selected,
  onToggle,
  earlier,
  byDimList,
  dims,
  hasLastMonth,
  valueClassName,
  children,
}: ResourceRowProps) {
  // While earlier is set, the tick button gets aria-disabled and loses its click handler but isn't
  // natively disabled, so it can keep the focus.
  return (
    <tr
      aria-selected={selected}
      className={cn(
        'group/row h-10',
        selected
          ? '[&>td]:bg-[color-mix(in_srgb,rgb(var(--brand))_8%,rgb(var(--card)))]'
          : onToggle && 'hover:[&>td]:bg-accent',
      )}
    >
      {onToggle && (
        <td className="border-t border-rule pl-3">
          <button
            type="button"
            aria-label={nameOf(row) || String(number)}
            aria-pressed={selected}
            aria-disabled={earlier || undefined}
            className="-m-2 block rounded-[4px] p-2 aria-disabled:opacity-50"
            onClick={earlier ? undefined : onToggle}
          >
            <TickBox ticked={selected} />
          </button>
        </td>
      )}
      <td className="tnum border-t border-rule pr-3 text-right text-muted-foreground">{number}</td>
      {!byDimList && (
        <td className="max-w-64 border-t border-rule px-3">
          <ResourceCell row={row} />
        </td>
      )}
      {dims.map(name => (
        <td key={name} className="max-w-64 border-t border-rule px-3">
          <DimCell dim={row.dimList?.find(({ groupBy }) => groupBy === name)} />
        </td>
      ))}
      {hasLastMonth && <td className="tnum border-t border-rule px-3">{row.lastMonth || '—'}</td>}
      <td className={cn(valueClassName, 'border-t border-rule px-1')}>{children}</td>
    </tr>
  );
}

/**
 * Empty keys are dropped: 'eu', an empty one and 'vm' give 'eu, vm'. If nothing is left, the tick
 * button is named by the row number.
 */
const nameOf = ({ resourceId, dimList }: ResourceTableRow) =>
  resourceId || (dimList ?? []).flatMap(({ groupKey }) => groupKey.key || []).join(', ');

function DimCell({ dim }: { dim: Dimension | undefined }) {
  if (!dim) return <>{'—'}</>;
  // The description gets a second line only if it says something other than the key.
  const { key, desc } = dim.groupKey;
  return (
    <>
      <span className="block truncate leading-4">{displayKey(dim.groupBy, key) || '—'}</span>
      {desc && desc !== key && (
        <span className="block truncate text-[11px] leading-4 text-muted-foreground">{desc}</span>
      )}
    </>
  );
}

function ResourceCell({ row }: { row: ResourceTableRow }) {
  const { t } = useTranslation('common');
  const { copied, copy } = useCopy(1200);
  // The same string is shown and copied, so a row without a resourceId copies its mrn.
  const id = row.resourceId || row.mrn;
  return (
    <>
      <span className="flex items-center gap-1 leading-4">
        <span className="min-w-0 truncate">{id}</span>
        <button
          type="button"
          aria-label={t(copied ? 'help.copied' : 'help.copy')}
          className="shrink-0 rounded text-muted-foreground opacity-0 group-hover/row:opacity-100 hover:text-foreground focus-visible:opacity-100"
          onClick={() => void copy(id)}
        >
          <CopyMark copied={copied} className="size-3" />
        </button>
      </span>
      {row.alias && <span className="block truncate text-[11px] leading-4 text-muted-foreground">{row.alias}</span>}
    </>
  );
}
