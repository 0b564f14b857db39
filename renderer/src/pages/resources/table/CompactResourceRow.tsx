import type { RowData } from '@tanstack/react-table';
import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '#page/components/classNames.ts';
import type { TableRow } from '#page/components/table/useTableModel.ts';

/** A resource where the table has no room. */
export interface CompactRowSpec {
  logo: ReactNode;
  title: string;
  subtitle?: ReactNode;
  right?: ReactNode;
  badges?: ReactNode;
  /** Drawn paler. */
  dimmed?: boolean;
}

interface CompactResourceRowProps<Row extends RowData> {
  row: TableRow<Row>;
  spec: CompactRowSpec;
  /** What the row opens into. */
  children: ReactNode;
}

export function CompactResourceRow<Row extends RowData>({ row, spec, children }: CompactResourceRowProps<Row>) {
  const expanded = row.getIsExpanded();
  const { logo, title, subtitle, right, badges, dimmed } = spec;
  return (
    <div
      className={cn(
        'border-t border-rule first:border-t-0',
        expanded && 'bg-accent/40 shadow-[inset_2px_0_0_rgb(var(--brand))]',
      )}
    >
      <div className={cn('flex items-center gap-3 pr-3', dimmed && 'opacity-55')}>
        <button
          type="button"
          aria-expanded={expanded}
          className="flex min-w-0 flex-1 items-center gap-2.5 py-2 pl-3 text-left hover:bg-accent/55"
          onClick={() => row.toggleExpanded()}
        >
          <ChevronRight
            aria-hidden
            className={cn(
              'size-3.5 shrink-0 text-muted-foreground transition-transform duration-150',
              expanded && 'rotate-90',
            )}
          />
          {logo}
          <span className="flex min-w-0 flex-col leading-4">
            <span className="truncate font-medium" title={title}>
              {title}
            </span>
            {subtitle && <span className="truncate text-[11px] text-muted-foreground">{subtitle}</span>}
            {badges}
          </span>
        </button>
        {right && <div className="tnum shrink-0 text-right">{right}</div>}
      </div>
      {expanded && <div className="border-t border-rule">{children}</div>}
    </div>
  );
}
