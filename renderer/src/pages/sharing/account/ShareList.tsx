/*
 * Lists who holds the account, with ways to add, change or revoke a share or to go on to the
 * sharing page. The shares come from useAccountShares; revoking runs here through
 * useSharingChange, while adding and editing are left to the parent dialog.
 */
import { ArrowUpRight, Plus, X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useTabs } from '#page/app/context/TabsContext.tsx';
import { Button } from '#page/components/Button.tsx';
import { DialogBody, DialogFooter } from '#page/components/Dialog.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { EmptyBox } from '../parts/EmptyBox.tsx';
import { removeGrant } from '../grants/saveGrant.ts';
import { useSharingChange } from '../parts/useSharingChange.ts';
import { ShareRow } from './ShareRow.tsx';
import { type AccountShare, useAccountShares } from './useAccountShares.ts';

interface ShareListProps {
  accountId: string;
  onAdd: () => void;
  onEdit: (share: AccountShare) => void;
  onClose: () => void;
}

/** Who has the account now. */
export function ShareList({ accountId, onAdd, onEdit, onClose }: ShareListProps) {
  const { t } = useTranslation('sharing');
  const tabs = useTabs();
  const { shares, loading, cause, refresh } = useAccountShares(accountId);
  const { change, saving } = useSharingChange();
  // Removes one grant by its id, so another part of the account held by the same recipient stays.
  // While it runs, saving disables the buttons of the rows.
  const revoke = ({ id, recipient }: AccountShare) => change(t('share.revoked'), () => removeGrant(recipient, id));

  // Loading comes first, then the empty box, which needs both no shares and no failure. If the
  // people can't be read but Finance can, its row shows under the error with the retry.
  function list() {
    if (loading) return <LoadingState label={t('loading')} />;
    // What could not be read may well be shared.
    if (shares.length === 0 && !cause) return <EmptyBox>{t('share.noneYet')}</EmptyBox>;
    return (
      <>
        <RefreshStatus error={cause} onRetry={refresh} />
        <ul className="flex flex-col">
          {shares.map(share => (
            <ShareRow
              key={share.id}
              share={share}
              busy={saving}
              onEdit={() => onEdit(share)}
              onRevoke={() => void revoke(share)}
            />
          ))}
        </ul>
      </>
    );
  }
  return (
    <>
      <DialogBody className="flex flex-col gap-3">
        <Button variant="outline" className="w-full" onClick={onAdd}>
          <Plus aria-hidden />
          {t('share.startShare')}
        </Button>
        <h3 className="text-caption text-muted-foreground">{t('share.current')}</h3>
        {list()}
      </DialogBody>
      <DialogFooter>
        <Button
          variant="link"
          className="px-0"
          onClick={() => {
            // The dialog is closed by its owner, so that has to be asked for apart from opening
            // the tab.
            onClose();
            tabs.open('/sharing');
          }}
        >
          {t('share.manageAll')}
          <ArrowUpRight aria-hidden />
        </Button>
        <Button variant="outline" onClick={onClose}>
          <X aria-hidden />
          {t('share.close')}
        </Button>
      </DialogFooter>
    </>
  );
}
