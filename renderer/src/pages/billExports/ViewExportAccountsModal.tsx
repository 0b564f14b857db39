import { useTranslation } from 'react-i18next';
import type { BillExportConfig } from '#page/api/BillExportService.ts';
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#page/components/Dialog.tsx';
import { Identity } from '#page/components/Identity.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import type { AccountMap } from './ConfigList.tsx';

interface ViewExportAccountsModalProps {
  exportItem: BillExportConfig;
  accountMap: AccountMap;
  onClose: () => void;
}

/** Whose raw bills go into a bucket. */
export function ViewExportAccountsModal({ exportItem, accountMap, onClose }: ViewExportAccountsModalProps) {
  const { t } = useTranslation('bills');
  const ids = exportItem.accountIds ?? [];
  return (
    <Dialog open onOpenChange={next => !next && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t('billExport.exportAccounts')}</DialogTitle>
          <DialogDescription>{exportItem.name}</DialogDescription>
        </DialogHeader>
        <DialogBody>
          {ids.length === 0 && (
            <p className="px-4 py-6 text-center text-balance text-muted-foreground">
              {t('billExport.noExportAccounts')}
            </p>
          )}
          <ul className="flex flex-col gap-3 empty:hidden">
            {ids.map(id => {
              const account = accountMap.get(id);
              return (
                <li key={id}>
                  <Identity
                    mark={<ProviderLogo type={account?.type ?? exportItem.provider} />}
                    name={account?.name}
                    id={id}
                  />
                </li>
              );
            })}
          </ul>
        </DialogBody>
      </DialogContent>
    </Dialog>
  );
}
