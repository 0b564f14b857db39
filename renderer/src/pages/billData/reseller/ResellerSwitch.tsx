import { useTranslation } from 'react-i18next';
import { qk } from '#page/api/queryKeys.ts';
import { type ResellerPeriod, ResellerService } from '#page/api/ResellerService.ts';
import { useReread } from '#page/api/useReread.ts';
import { Switch } from '#page/components/Switch.tsx';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { useSave } from '#page/components/useSave.ts';
import { factorText } from './factorText.ts';

/** Switches a period on or off. */
export function ResellerSwitch({ reseller }: { reseller: ResellerPeriod }) {
  const { t } = useTranslation('bills');
  const reread = useReread();
  const [enabled, setEnabled] = useKeyedState(reseller, reseller.enabled);
  const { accountId, id, duration } = reseller;
  const { save, saving } = useSave(
    (next: boolean) =>
      next ? ResellerService.enableReseller(accountId, id) : ResellerService.disableReseller(accountId, id),
    { saved: t('management.saveSuccess'), failed: t('management.saveFailed') },
  );
  const change = async (next: boolean) => {
    if (!(await save(next))) return;
    setEnabled(next);
    void reread(qk.reseller.list(accountId));
  };
  return (
    <Switch
      size="sm"
      aria-label={`${factorText(reseller)} ${duration.start} → ${duration.end}`}
      checked={enabled}
      disabled={saving}
      onCheckedChange={next => void change(next)}
    />
  );
}
