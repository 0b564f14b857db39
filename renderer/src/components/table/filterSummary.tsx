/*
 * Puts a column's filter value into words, in a form that depends on its filter variant. Choices
 * are shown by the label and icon of their option, ranges by their two bounds. Each variant has
 * its own empty value, which gives null just as a missing one does.
 */
import type { RowData } from '@tanstack/react-table';
import { Fragment, type ReactNode } from 'react';
import { filterVariantOf } from './filterVariantOf.ts';
import { SummaryWithIcon } from './SummaryWithIcon.tsx';
import type { TableTexts } from './tableTexts.ts';
import type { TableColumn } from './useTableModel.ts';

/** What a column is filtered by, in a few words; null when it isn't filtered. */
export function filterSummary<Data extends RowData>(
  column: Pick<TableColumn<Data>, 'columnDef' | 'getFilterValue'>,
  text: TableTexts,
): ReactNode {
  const meta = column.columnDef.meta;
  const variant = filterVariantOf(column);
  const value = column.getFilterValue();
  if (!variant || value === undefined || value === null) return null;

  const named = (chosen: string) => {
    // A chosen value may have no option; it is then shown as it stands.
    const option = meta?.filterOptions?.find(one => one.value === chosen);
    return option ? <SummaryWithIcon icon={option.icon} label={option.label} /> : chosen;
  };

  switch (variant) {
    case 'select':
      // Options are compared with ===, so a number such as 3 must become '3' to find its label.
      return value === '' ? null : named(String(value as string | number));
    case 'multiSelect': {
      const chosen = value as string[];
      if (!chosen.length) return null;
      // One or two choices are named, three or more only counted.
      if (chosen.length > 2) return text('selectedCount', { count: chosen.length });
      return chosen.map((one, index) => (
        <Fragment key={one}>
          {index > 0 && '、'}
          {named(one)}
        </Fragment>
      ));
    }
    case 'range': {
      const [min, max] = value as [number | null, number | null];
      if (min === null && max === null) return null;
      const unit = meta?.filterUnit ?? '';
      // An open end shows as an asterisk: [null, 10] without a unit reads '* – 10', and a bound of
      // 0 stays 0.
      return `${min ?? '*'}${unit} – ${max ?? '*'}${unit}`;
    }
  }
}
