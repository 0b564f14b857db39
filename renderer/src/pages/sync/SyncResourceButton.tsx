import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { providerHas } from '#common/providerFeatures.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import type { SelectableAccount } from '#page/components/AccountMultiSelect.tsx';
import { Button } from '#page/components/Button.tsx';
import { RowButton } from '#page/components/table/RowButton.tsx';
import { SyncResourceModal } from './dialogs/SyncResourceModal.tsx';

interface SyncResourceButtonProps {
  accounts: readonly SelectableAccount[];
  /** A quiet square among others. */
  quiet?: boolean;
  iconOnly?: boolean;
}

/** Has the engine list resources anew, of those accounts that it can list them of. */
export function SyncResourceButton({ accounts, quiet = false, iconOnly = quiet }: SyncResourceButtonProps) {
  const { t } = useTranslation('resource');
  const { activeReadOnly } = useWorkspace();
  const [open, setOpen] = useState(false);
  const inventoried = accounts.filter(({ type }) => providerHas('inventory', type));
  const label = t('tesvoResource.sync.button');
  const disabled = activeReadOnly || inventoried.length === 0;
  return (
    <>
      {quiet ? (
        <RowButton icon={RefreshCw} label={label} delay={200} disabled={disabled} onClick={() => setOpen(true)} />
      ) : (
        <span title={activeReadOnly ? t('common:readonly.buttonHint') : iconOnly ? label : undefined}>
          <Button
            variant="secondary"
            size={iconOnly ? 'icon' : 'default'}
            aria-label={label}
            disabled={disabled}
            onClick={() => setOpen(true)}
          >
            <RefreshCw aria-hidden />
            {!iconOnly && label}
          </Button>
        </span>
      )}
      {open && <SyncResourceModal accounts={inventoried} onClose={() => setOpen(false)} />}
    </>
  );
}
