import { useTranslation } from 'react-i18next';
import { type Discount, DiscountService } from '#page/api/DiscountService.ts';
import { Switch } from '#page/components/Switch.tsx';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useSave } from '#page/components/useSave.ts';

export function DiscountSwitch({ discount }: { discount: Discount }) {
  const { t } = useTranslation('bills');
  const { id, accountId, enabled } = discount;
  const [on, setOn] = useKeyedState(enabled, enabled);
  const { save, saving } = useSave(
    (enable: boolean) =>
      enable ? DiscountService.enableDiscount(accountId, id) : DiscountService.disableDiscount(accountId, id),
    { saved: t('management.saveSuccess'), failed: t('management.saveFailed') },
  );
  const toggle = async (next: boolean) => {
    if (await save(next)) setOn(next);
  };
  return (
    <span className="inline-flex align-middle">
      <Switch
        size="sm"
        aria-label={t('management.discountEnabled')}
        checked={on}
        disabled={saving}
        onCheckedChange={next => void toggle(next)}
      />
    </span>
  );
}
