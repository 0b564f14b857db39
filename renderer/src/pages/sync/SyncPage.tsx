import { CircleDollarSign, RefreshCw, Trash2, Upload } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { providerHas } from '#common/providerFeatures.ts';
import type { ProvAccount } from '#common/accountRecords.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { Button } from '#page/components/Button.tsx';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { BillsJobModal } from './dialogs/BillsJobModal.tsx';
import { CleanOverdueModal } from './dialogs/CleanOverdueModal.tsx';
import { SyncResourceModal } from './dialogs/SyncResourceModal.tsx';
import { JobTable } from './jobs/JobTable.tsx';

const NONE: readonly ProvAccount[] = [];
/** The width in pixels from which the table has room. */
const TABLE_WIDTH = 900;

const ACTIONS = [
  { id: 'clean', text: 'bulkDelete', Icon: Trash2, variant: 'ghost' },
  { id: 'export', text: 'exportBills', Icon: Upload, variant: 'outline' },
  { id: 'resources', text: 'resource:tesvoResource.sync.button', Icon: RefreshCw, variant: 'outline' },
  { id: 'sync', text: 'syncBills', Icon: CircleDollarSign, variant: 'default' },
] as const;

/** What the engine does in the background, and the ways to have it do more. */
export function SyncPage() {
  const { t } = useTranslation('sync');
  const kind = t('nav:sync');
  useTabMeta({ title: kind, kind, fields: [] });
  useShellBreadcrumb([t('nav:sectionData'), kind]);

  const accounts = useOwnAccounts().data?.data?.accountList ?? NONE;
  const inventoried = accounts.filter(({ type }) => providerHas('inventory', type));
  const { activeReadOnly } = useWorkspace();
  const { ref, compact } = useOverflowMode(TABLE_WIDTH);
  const [open, setOpen] = useState<(typeof ACTIONS)[number]['id'] | null>(null);
  const close = () => setOpen(null);

  return (
    <div ref={ref} className="flex flex-col gap-3">
      <div className="flex justify-end gap-2">
        {ACTIONS.map(({ id, text, Icon, variant }) => {
          const label = t(text);
          return (
            <span key={id} title={activeReadOnly ? t('common:readonly.buttonHint') : compact ? label : undefined}>
              <Button
                variant={variant}
                size={compact ? 'icon' : 'default'}
                aria-label={label}
                disabled={activeReadOnly || (id === 'resources' && inventoried.length === 0)}
                onClick={() => setOpen(id)}
              >
                <Icon aria-hidden />
                {!compact && label}
              </Button>
            </span>
          );
        })}
      </div>
      <JobTable accounts={accounts} compact={compact} />
      {open === 'clean' && <CleanOverdueModal onClose={close} />}
      {open === 'export' && <BillsJobModal type="ExportBills" accounts={accounts} onClose={close} />}
      {open === 'resources' && <SyncResourceModal accounts={inventoried} onClose={close} />}
      {open === 'sync' && <BillsJobModal type="SyncBills" accounts={accounts} onClose={close} />}
    </div>
  );
}
