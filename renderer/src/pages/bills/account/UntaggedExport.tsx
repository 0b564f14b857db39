import { useTranslation } from 'react-i18next';
import type { BillIncludes } from '#common/billRecords.ts';
import { BillsService } from '#page/api/BillsService.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { useDownloadRunner } from '#page/components/useDownloadRunner.ts';

interface UntaggedExportProps {
  accountId: string;
  tagKey: string;
  granularity: string;
  timestamp: string;
  includes: BillIncludes;
}

/** Saves the list of the resources that lack a tag. */
export function UntaggedExport({ accountId, tagKey, ...scope }: UntaggedExportProps) {
  const { t } = useTranslation('bills');
  const { rbacAccessId } = useGrant();
  const { busy, feedback, run } = useDownloadRunner(t('groupTable.exportFailed'));
  const save = () => BillsService.exportUntaggedResourceCsv(accountId, { ...scope, tagKey }, rbacAccessId);
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 border-b border-rule px-4 py-2">
      <div className="min-w-0 text-caption">
        <div className="text-muted-foreground wrap-anywhere">{t('groupTable.untaggedHint', { tagKey })}</div>
        {feedback && (
          <output
            className={cn('block wrap-anywhere', feedback.kind === 'error' ? 'text-destructive' : 'text-success')}
          >
            {feedback.kind === 'error' ? feedback.text : t('groupTable.exportSuccess', { path: feedback.path })}
          </output>
        )}
      </div>
      <Button variant="outline" size="sm" disabled={busy} onClick={() => void run(save)}>
        {t(busy ? 'groupTable.exporting' : 'groupTable.exportUntagged')}
      </Button>
    </div>
  );
}
