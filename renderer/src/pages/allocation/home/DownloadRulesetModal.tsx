import { Cloud, FileText, House, type LucideIcon } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { AccountService } from '#page/api/AccountService.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import type { Ruleset } from '#page/api/organisationCalls.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '#page/components/Dialog.tsx';
import { DialogHeader, DialogTitle } from '#page/components/Dialog.tsx';
import { DownloadFeedbackLine } from '#page/components/DownloadFeedbackLine.tsx';
import { Identity } from '#page/components/Identity.tsx';
import { ScopeAvatar } from '#page/components/ScopeAvatar.tsx';
import { useDownloadRunner } from '#page/components/useDownloadRunner.ts';

interface DownloadRulesetModalProps {
  domain: { id: string; name: string };
  ruleset: Ruleset;
  onClose: () => void;
}

/** Saves the organisation, its rules or the accounts as files. */
export function DownloadRulesetModal({ domain, ruleset, onClose }: DownloadRulesetModalProps) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const { busy, feedback, run } = useDownloadRunner(t('download.failed'));
  const choices: { label: string; Icon: LucideIcon; save: Parameters<typeof run>[0] }[] = [
    {
      label: t('allocation.downloadOrg'),
      Icon: House,
      save: () => BillsService.downloadOrgYaml(domain.id, rbacAccessId),
    },
    {
      label: t('allocation.downloadRuleset'),
      Icon: FileText,
      save: () => BillsService.downloadRulesetYaml(domain.id, ruleset.id, rbacAccessId),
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
            <Identity
              mark={<ScopeAvatar name={domain.name} />}
              name={domain.name}
              id={domain.id}
              className="flex-1 font-semibold"
            />
            <Badge variant="secondary">{ruleset.name}</Badge>
          </div>
          <div className="flex flex-wrap gap-2">
            {choices.map(({ label, Icon, save }) => (
              <Button key={label} variant="outline" size="sm" disabled={busy} onClick={() => void run(save)}>
                <Icon aria-hidden />
                {label}
              </Button>
            ))}
          </div>
          {feedback && <DownloadFeedbackLine feedback={feedback} />}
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
