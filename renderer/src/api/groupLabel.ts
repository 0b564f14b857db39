import { i18n } from '../config/i18n.ts';
import { GROUP_LABELS } from '../config/providers.ts';

/** How a view names what it groups by. */
export function groupLabel(groupBy: string): string {
  const [, tagKey] = /^v?tag::(.*)$/s.exec(groupBy) ?? [];
  if (tagKey !== undefined) return tagKey;
  const key = `group.${groupBy}`;
  const namespace = ['bills', 'account'].find(ns => i18n.exists(key, { ns, fallbackNS: false }));
  if (namespace) return i18n.t(key, { ns: namespace });
  return (Object.hasOwn(GROUP_LABELS, groupBy) && GROUP_LABELS[groupBy]) || groupBy;
}
