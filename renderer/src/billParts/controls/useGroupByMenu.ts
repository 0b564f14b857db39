/*
 * Builds the props of a group-by menu from an account's dimensions, the tag keys of its bill and
 * the user's virtual tags. The active group is one string that is compared with each entry's id,
 * and valueText turns the same string into the text of the closed menu. The choice isn't stored
 * here, so the caller has to keep it.
 */
import { useTranslation } from 'react-i18next';
import { tagKeyOf } from '#common/billFilters.ts';
import type { ProvAccount } from '#common/accountRecords.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { groupLabel } from '#page/api/groupLabel.ts';
import { useBillTagKeys } from '#page/api/useBillTagKeys.ts';
import { useVirtualTags } from '#page/api/useVirtualTags.ts';
import type { GroupByItem } from './GroupByDropdown.tsx';

/** These are marks: their keys are offered in menus of their own, and the total always is. */
const MARKS = ['total', 'tag', 'vtag'];

interface GroupByMenuInput {
  account: Pick<ProvAccount, 'id' | 'groups'>;
  /** YYYY-MM */
  monthStart: string;
  month: string;
  activeGroup: string;
  /** While false nothing is read. */
  enabled: boolean;
}

/** What the group-by menu of an account's bill offers. */
export function useGroupByMenu({ account, monthStart, month, activeGroup, enabled }: GroupByMenuInput) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const tagKeys = useBillTagKeys(account.id, monthStart, month, rbacAccessId, enabled);
  // The user's own don't sort what others share.
  const virtualTags = useVirtualTags(enabled && !rbacAccessId);
  // With an access id the list is empty whatever the query returns; without data it is empty too.
  const ownTags = rbacAccessId ? [] : (virtualTags.data?.data?.list ?? []);

  const item = (id: string, label: string): GroupByItem => ({ id, label, active: id === activeGroup });
  // Prefixes the id but not the label: 'tag' and the key 'env' give the id 'tag::env' with the
  // label 'env'.
  const items = (prefix: string, keys: readonly string[]) => keys.map(key => item(`${prefix}::${key}`, key));
  const dimensions = (account.groups ?? []).filter(group => !MARKS.includes(group));
  return {
    value: valueText(activeGroup, t),
    items: [item('total', t('group.total')), ...dimensions.map(group => item(group, groupLabel(group)))],
    subs: [
      { label: t('group.tag'), items: items('tag', tagKeys.data ?? []) },
      {
        label: t('group.vtag'),
        items: items(
          'vtag',
          ownTags.map(({ key }) => key),
        ),
      },
    ],
  };
}

function valueText(activeGroup: string, t: (key: string) => string): string {
  const tagKey = tagKeyOf(activeGroup);
  if (tagKey !== undefined) return `${t('group.tag')} · ${tagKey}`;
  // Only the prefix is cut, so a key that itself contains '::' stays whole.
  if (activeGroup.startsWith('vtag::')) return `${t('group.vtag')} · ${activeGroup.slice('vtag::'.length)}`;
  // A bare 'vtag', not yet narrowed to a key, gets past the prefix check above and is shown by its
  // group label.
  return activeGroup === 'total' ? t('group.total') : groupLabel(activeGroup);
}
