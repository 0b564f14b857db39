import { useTranslation } from 'react-i18next';
import { type AsyncJob, isJobActive } from '#page/api/JobService.ts';
import { Button } from '#page/components/Button.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import type { TableRow } from '#page/components/table/useTableModel.ts';
import { JobStateTag } from './JobState.tsx';
import { JobStepsPanel } from './JobStepsPanel.tsx';
import { formatElapsedClock, formatShortDateTime } from './jobTimes.ts';
import { jobTypeLabel } from './JobTypeIcon.tsx';

interface CompactJobListProps {
  /** They share what is open with the table. */
  rows: readonly TableRow<AsyncJob>[];
  onCancel: (jobId: string) => void;
}

/** The jobs where a table has no room. */
export function CompactJobList({ rows, onCancel }: CompactJobListProps) {
  const { t } = useTranslation('sync');
  return (
    <ul className="divide-y divide-rule">
      {rows.map(row => {
        const job = row.original;
        const accounts = job.accountList ?? [];
        const [first] = accounts;
        const expanded = row.getIsExpanded();
        return (
          <li key={job.id}>
            <div className="flex items-center gap-3 pr-3 hover:bg-accent/55">
              <button
                type="button"
                aria-expanded={expanded}
                className="flex min-w-0 flex-1 items-center gap-3 py-2 pl-4 text-left"
                onClick={() => row.toggleExpanded()}
              >
                {first && <ProviderLogo type={first.type} />}
                <span className="min-w-0 flex-1 leading-[18px]">
                  <span className="flex items-center gap-2">
                    <span className="truncate font-medium">
                      {accounts.length > 1 ? `(${accounts.length})` : (first?.name ?? '—')}
                    </span>
                    <JobStateTag state={job.state} />
                  </span>
                  <span className="block truncate text-caption text-muted-foreground">{jobTypeLabel(job.type)}</span>
                </span>
              </button>
              <div className="tnum flex shrink-0 flex-col items-end text-caption text-muted-foreground">
                {`${formatShortDateTime(job.updatedAt)} · ${formatElapsedClock(job.elapsed)}`}
                {isJobActive(job.state) && (
                  <Button variant="ghost" size="sm" className="h-6 px-1.5" onClick={() => onCancel(job.id)}>
                    {t('cancel')}
                  </Button>
                )}
              </div>
            </div>
            {expanded && (
              <div className="px-4 pb-3">
                <JobStepsPanel job={job} />
              </div>
            )}
          </li>
        );
      })}
    </ul>
  );
}
