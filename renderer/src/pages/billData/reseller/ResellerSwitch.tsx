import { useTranslation } from 'react-i18next';
import { qk } from '#page/api/queryKeys.ts';
import { type ResellerPeriod, ResellerService } from '#page/api/ResellerService.ts';
import { useReread } from '#page/api/useReread.ts';
import { StoredSwitch } from '#page/components/StoredSwitch.tsx';
import { useSave } from '#page/components/useSave.ts';
import { factorText } from './factorText.ts';

/** Switches a period on or off. */
export function ResellerSwitch({ reseller }: { reseller: ResellerPeriod }) {
  const { t } = useTranslation('bills');
  const reread = useReread();
  const { accountId, id, duration, enabled } = reseller;
  const { save } = useSave(
    (next: boolean) =>
      next ? ResellerService.enableReseller(accountId, id) : ResellerService.disableReseller(accountId, id),
    { saved: t('management.saveSuccess'), failed: t('management.saveFailed') },
  );
  return (
    <StoredSwitch
      size="sm"
      aria-label={`${factorText(reseller)} ${duration.start} → ${duration.end}`}
      stored={enabled}
      onTurn={async on => (await save(on)) && reread(qk.reseller.list(accountId))}
    />
  );
}
