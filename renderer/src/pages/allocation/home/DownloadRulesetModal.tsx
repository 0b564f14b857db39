import { Check, Cloud, FileText, FolderOpen, House, type LucideIcon, X } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AccountService } from '#page/api/AccountService.ts';
import { BillsService } from '#page/api/BillsService.ts';
import type { Ruleset } from '#page/api/organisationCalls.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '#page/components/Dialog.tsx';
import { DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import { tellFailure } from '../tellFailure.ts';

interface DownloadRulesetModalProps {
  domain: { id: string; name: string };
  ruleset: Ruleset;
  onClose: () => void;
}

type Outcome = { path: string } | { error: string };

/** Saves the organisation, its rules or the accounts as files. */
export function DownloadRulesetModal({ domain, ruleset, onClose }: DownloadRulesetModalProps) {
  const { t } = useTranslation('bills');
  const [running, setRunning] = useState(false);
  const [outcome, setOutcome] = useState<Outcome>();

  const download = async (
    save: () => Promise<{ ok: boolean; filePath?: string; canceled?: boolean; error?: string }>,
  ) => {
    setRunning(true);
    setOutcome(undefined);
    try {
      const { ok, filePath = '', canceled, error } = await save();
      if (ok) setOutcome({ path: filePath });
      else if (!canceled) setOutcome({ error: error || t('download.failed') });
    } catch (error) {
      setOutcome({ error: tellFailure(error) });
    } finally {
      setRunning(false);
    }
  };
  const choices: { label: string; Icon: LucideIcon; save: Parameters<typeof download>[0] }[] = [
    { label: t('allocation.downloadOrg'), Icon: House, save: () => BillsService.downloadOrgYaml(domain.id) },
    {
      label: t('allocation.downloadRuleset'),
      Icon: FileText,
      save: () => BillsService.downloadRulesetYaml(domain.id, ruleset.id),
    },
    { label: t('allocation.downloadAccount'), Icon: Cloud, save: () => AccountService.downloadAccountsAsYaml() },
  ];
  return (
    <Dialog open onOpenChange={open => !open && onClose()}>
      <DialogContent aria-describedby={undefined}>
        <DialogHeader>
          <DialogTitle>{t('allocation.downloadRuleset')}</DialogTitle>
        </DialogHeader>
        <DialogBody className="flex flex-col gap-3">
          <div className="flex items-center gap-2.5 rounded-card border border-border px-3 py-2.5">
            <ScopeAvatar name={domain.name} />
            <div className="min-w-0 flex-1">
              <div className="truncate font-semibold">{domain.name}</div>
              <div className="truncate font-mono text-[11px] leading-4 text-muted-foreground">{domain.id}</div>
            </div>
            <Badge variant="secondary">{ruleset.name}</Badge>
          </div>
          <div className="flex flex-wrap gap-2">
            {choices.map(({ label, Icon, save }) => (
              <Button key={label} variant="outline" size="sm" disabled={running} onClick={() => void download(save)}>
                <Icon aria-hidden />
                {label}
              </Button>
            ))}
          </div>
          {outcome && 'path' in outcome && (
            <output className="flex items-start gap-2 text-success">
              <Check aria-hidden className="mt-0.5 size-4 shrink-0" />
              <span className="min-w-0 flex-1 break-all select-text">{t('download.success', outcome)}</span>
              <Button variant="ghost" size="sm" onClick={() => void window.qan.shell?.showItemInFolder?.(outcome.path)}>
                <FolderOpen aria-hidden />
                {t('download.reveal')}
              </Button>
            </output>
          )}
          {outcome && 'error' in outcome && (
            <p role="alert" className="flex items-start gap-2 text-destructive">
              <X aria-hidden className="mt-0.5 size-4 shrink-0" />
              <span className="min-w-0 wrap-anywhere select-text">{outcome.error}</span>
            </p>
          )}
        </DialogBody>
        <DialogFooter className="justify-end">
          <Button variant="outline" onClick={onClose}>
            {t('management.close')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
