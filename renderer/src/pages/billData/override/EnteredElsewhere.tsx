import { useTranslation } from 'react-i18next';
import { distinctNames } from '#common/distinctNames.ts';
import { formatCurrency } from '#common/money.ts';
import type { BillOverrideElsewhere } from '#page/api/AccountService.ts';
import { groupLabel } from '#page/api/groupLabel.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { filterTexts } from '#page/app/context/agent/filterTexts.ts';
import { Button } from '#page/components/Button.tsx';
import { labelled } from '#page/config/labelled.ts';
import type { OverrideList } from './overrideDraft.ts';

interface EnteredElsewhereProps {
  entered: readonly BillOverrideElsewhere[];
  currency: string;
  onShow: (entered: BillOverrideElsewhere) => void;
}

/** What the entered amount stands for: "Service: Amazon S3 · Region: eu-central-1". */
function placeOf({ groupBy, groupKey, includes: { dimensions, tag } }: BillOverrideElsewhere): string {
  const group = { key: groupBy, values: groupBy === 'total' ? [] : [groupKey] };
  return filterTexts({ filterDimensions: [group, ...(dimensions ?? [])], filterTags: tag }).join(' · ');
}

/** What is told above the list. */
export const HINT_ROW =
  'flex flex-wrap items-center gap-2 border-b border-border px-3 py-2 text-caption text-warning-ink';

interface UnsavedElsewhereProps {
  /** The account whose lists need no name. */
  shown: string;
  lists: readonly OverrideList[];
  onShow: (list: OverrideList) => void;
}

/** Lists with amounts that were typed and wait there: saving this one leaves them as they are. */
export const UnsavedElsewhere = (props: UnsavedElsewhereProps) => props.lists.length > 0 && <UnsavedLists {...props} />;

function UnsavedLists({ shown, lists, onShow }: UnsavedElsewhereProps) {
  const { t } = useTranslation('bills');
  const names = distinctNames(useOwnAccounts().data?.data?.accountList ?? []);
  const buttons = lists.flatMap(list => {
    const { accountId, month, groupBy, includes } = list;
    const name = names.get(accountId);
    // One that was deleted takes along what was typed for it.
    if (name === undefined) return [];
    const filters = filterTexts({ filterDimensions: includes.dimensions ?? [], filterTags: includes.tag });
    const place = [...(accountId === shown ? [] : [name]), month, groupLabel(groupBy), ...filters].join(' · ');
    return (
      <Button key={accountId + place} variant="outline" size="sm" onClick={() => onShow(list)}>
        {place}
      </Button>
    );
  });
  if (buttons.length === 0) return null;
  return (
    <div className={HINT_ROW}>
      {t('management.unsavedElsewhere')}
      {buttons}
    </div>
  );
}

/** Amounts that hold in the month, too, though the list below has no row for them. */
export function EnteredElsewhere({ entered, currency, onShow }: EnteredElsewhereProps) {
  const { t } = useTranslation('bills');
  if (entered.length === 0) return null;
  return (
    <div className={HINT_ROW}>
      {t('management.enteredElsewhere')}
      {entered.map(each => {
        const place = placeOf(each);
        return (
          <Button key={place} variant="outline" size="sm" onClick={() => onShow(each)}>
            {labelled(place, formatCurrency(each.payment, currency))}
          </Button>
        );
      })}
    </div>
  );
}
