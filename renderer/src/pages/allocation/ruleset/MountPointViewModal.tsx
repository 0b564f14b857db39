import { FolderSymlink } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { MountPoint } from '#common/billRecords.ts';
import { Dialog, DialogBody, DialogContent, DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import { NamedThing } from './NamedThing.tsx';

interface MountPointViewModalProps {
  mp: MountPoint | null | undefined;
  open: boolean;
  onClose: () => void;
}

/** Where a mounted cost centre comes from. */
export function MountPointViewModal({ mp, open, onClose }: MountPointViewModalProps) {
  const { t } = useTranslation('bills');
  const unitName = mp?.unitNameRemote?.replace(/^\//, '') || mp?.nameOverride || '';
  return (
    <Dialog open={open} onOpenChange={next => !next && onClose()}>
      <DialogContent aria-describedby={undefined}>
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2">
            <FolderSymlink aria-hidden className="size-4 shrink-0 text-warning" />
            {t('allocation.mount')}
          </DialogTitle>
        </DialogHeader>
        {mp && (
          <DialogBody>
            <section className="rounded-card border border-border">
              <h3 className="px-3 py-2 text-caption font-medium text-muted-foreground">{t('allocation.mountFrom')}</h3>
              <Row
                label={t('allocation.domainName')}
                name={mp.domainNameRemote}
                id={mp.domainIdRemote}
                leading={<ScopeAvatar name={mp.domainNameRemote ?? ''} size="sm" />}
              />
              <Row
                label={t('allocation.sideSubDir')}
                name={unitName}
                id={mp.unitIdRemote}
                leading={<ScopeAvatar name={unitName} size="sm" />}
              />
              <Row
                label={t('allocation.ruleset')}
                name={mp.rulesetNameRemote}
                id={mp.rulesetIdRemote}
                leading={<FolderSymlink aria-hidden />}
              />
            </section>
          </DialogBody>
        )}
      </DialogContent>
    </Dialog>
  );
}

interface RowProps {
  label: string;
  name: string | undefined;
  id: string | undefined;
  leading: ReactNode;
}

function Row({ label, name = '', id = '', leading }: RowProps) {
  return (
    <div className="flex items-center gap-2 border-t border-rule px-3 py-2">
      <span className="w-20 shrink-0 text-caption text-muted-foreground">{label}</span>
      <NamedThing name={name} id={id} leading={leading} />
    </div>
  );
}
