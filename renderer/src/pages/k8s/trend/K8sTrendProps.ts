import type { K8sGroupBy, K8sSpan } from '#page/api/K8sService.ts';
import type { K8sScope } from '#page/api/useK8sBills.ts';

/** What the views of a longer period are about. */
export interface K8sTrendProps extends K8sScope, K8sSpan {
  groupBy: K8sGroupBy;
  labelKey: string;
}
