import type { AddressPatch, BillsViewParams } from './BillsViewParams.ts';
import { patchSearch } from './patchSearch.ts';

/** What is looked at in the same way whatever a view is of: the period, the metric and the currency. */
const COMMON: readonly (keyof BillsViewParams)[] = [
  ...(['period', 'month', 'day', 'type', 'start', 'end'] as const),
  ...(['billType', 'kind', 'metric'] as const),
  'currency',
];

/** Bills and anomalies are two sections with the same scopes below them. */
const scopeOf = (pathname: string) => pathname.replace(/^\/(bills|anomaly)(?=\/)/, '');

/**
 * The address of another view, made from the present one. Another account, organisation or cost centre is shown for the
 * same period, by the same metric and in the same currency; of the same one everything stays, the grouping and the
 * filters too. `to`: the view's path, with the grant under which it is shared. `patch`: what it shall show otherwise.
 */
export function viewAddress(
  { pathname, search }: { pathname: string; search: string },
  to: string,
  patch: AddressPatch<string> = {},
): string {
  const [path = '', query] = to.split('?');
  const named = new URLSearchParams(query);
  const params = new URLSearchParams(search);
  const isSame = scopeOf(path) === scopeOf(pathname) && named.get('grant') === params.get('grant');
  for (const [name, value] of params) {
    if (!named.has(name) && (isSame || COMMON.some(common => common === name))) named.append(name, value);
  }
  return path + patchSearch(named.size > 0 ? `?${named}` : '', patch);
}
