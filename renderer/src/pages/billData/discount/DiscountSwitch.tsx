import { useTranslation } from 'react-i18next';
import { type Discount, DiscountService } from '#page/api/DiscountService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useReread } from '#page/api/useReread.ts';
import { StoredSwitch } from '#page/components/StoredSwitch.tsx';
import { useSave } from '#page/components/useSave.ts';

export function DiscountSwitch({ discount: { id, accountId, enabled } }: { discount: Discount }) {
  const { t } = useTranslation('bills');
  const reread = useReread();
  const { save } = useSave(
    (enable: boolean) =>
      enable ? DiscountService.enableDiscount(accountId, id) : DiscountService.disableDiscount(accountId, id),
    { saved: t('management.saveSuccess'), failed: t('management.saveFailed') },
  );
  return (
    <span className="inline-flex align-middle">
      <StoredSwitch
        size="sm"
        aria-label={t('management.discountEnabled')}
        stored={enabled}
        onTurn={async on => (await save(on)) && reread(qk.discount.list(accountId))}
      />
    </span>
  );
}
