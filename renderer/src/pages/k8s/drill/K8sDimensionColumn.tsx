/*
 * Sums the cost rows of one drill column by the value that its dimension gives them, and lists the
 * sums. The choice in the column belongs to the parent: it comes in as picked and goes out through
 * onPick, while the state held here is whether the dialog with all values is open. That dialog
 * gets the same rows as the list, and the dimension's id decides which one it is.
 */
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { K8sBill } from '#page/api/K8sService.ts';
import { K8sDimGroupModal } from '../dialogs/K8sDimGroupModal.tsx';
import { K8sGroupTableModal } from '../dialogs/K8sGroupTableModal.tsx';
import { K8sResourceModal } from '../dialogs/K8sResourceModal.tsx';
import { K8sDrillColumn } from './K8sDrillColumn.tsx';
import type { DrillDimension } from './drillDimensions.ts';
import { listEntries } from './drillSteps.ts';

interface K8sDimensionColumnProps {
  menu: ReactNode;
  /** Absent: it has gone with the rows that had it. */
  dimension: DrillDimension | undefined;
  bills: readonly K8sBill[];
  /** Where the column stands, for titles. */
  path: string;
  picked: string | null;
  currency: string;
  onPick: (value: string) => void;
}

export function K8sDimensionColumn({ dimension, bills, path, currency, ...column }: K8sDimensionColumnProps) {
  const { t } = useTranslation('k8s');
  const [open, setOpen] = useState(false);
  // A row without a payment counts as 0, and one with an empty value isn't listed. Two rows of 25
  // and 5 with the same value become one entry of 30. Without a dimension the list is empty, so
  // the column shows its empty text.
  const entries = useMemo(
    () => (dimension ? listEntries(bills, dimension.valueOf, ({ payment }) => payment?.curr?.total ?? 0) : []),
    [dimension, bills],
  );
  return (
    <>
      <K8sDrillColumn {...column} entries={entries} currency={currency} onViewAll={() => setOpen(true)}>
        {t('drill.empty')}
      </K8sDrillColumn>
      {open && dimension && (
        <DimensionDialog
          dimension={dimension}
          path={path}
          bills={bills}
          currency={currency}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}

interface DimensionDialogProps {
  dimension: DrillDimension;
  path: string;
  bills: readonly K8sBill[];
  currency: string;
  onClose: () => void;
}

/** All values of a column with what they cost. A product's rows are many resources, which their kinds sum up. */
function DimensionDialog({ dimension, path, ...shown }: DimensionDialogProps) {
  const { id, label, valueOf } = dimension;
  const title = `${path} · ${label}`;
  if (id === 'resource') return <K8sResourceModal title={title} {...shown} />;
  if (id === 'product') return <K8sDimGroupModal title={title} {...shown} />;
  // Namespaces and labels end up here. Grouping by the column's own valueOf gives the dialog the
  // same group names as the list.
  return <K8sGroupTableModal title={label} groupHeader={label} groupOf={valueOf} {...shown} />;
}
