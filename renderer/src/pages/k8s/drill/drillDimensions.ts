import type { TFunction } from 'i18next';
import type { K8sBill, K8sGroupBy } from '#page/api/K8sService.ts';
import { idleLabel, namespaceLabel, noLabel, productLabel } from '../groupKeys.ts';
import { resourceKeyOf } from '../scope/resourceKeyOf.ts';

/** Something that cost rows can be told apart by. */
export interface DrillDimension {
  id: string;
  label: string;
  /** Empty: the row has no value and isn't listed. */
  valueOf: (bill: K8sBill) => string;
}

const LABEL = 'label:';

export const isLabelDimension = (id: string) => id.startsWith(LABEL);

/** What the rows of a group can be told apart by, in order. Labels aren't where the table goes by one already. */
export function drillDimensions(
  t: TFunction<'k8s'>,
  groupBy: K8sGroupBy,
  labelKeys: readonly string[],
): DrillDimension[] {
  const spare = idleLabel(t);
  const unlabelled = noLabel(t);
  const dimensions: DrillDimension[] = [
    {
      id: 'namespace',
      label: t('composition.groupBy.namespace'),
      valueOf: ({ isIdle, namespace }) => (isIdle ? spare : namespaceLabel(namespace, t)),
    },
    { id: 'product', label: t('composition.groupBy.product'), valueOf: ({ product }) => productLabel(product, t) },
    { id: 'resource', label: t('drill.resource'), valueOf: resourceKeyOf },
  ];
  const labels = labelKeys.map(key => ({
    id: LABEL + key,
    label: `${t('composition.groupBy.label')} · ${key}`,
    valueOf: ({ isIdle, labels: own }: K8sBill) => (isIdle ? spare : own?.[key] || unlabelled),
  }));
  return [...dimensions.filter(({ id }) => id !== groupBy), ...(groupBy === 'label' ? [] : labels)];
}
