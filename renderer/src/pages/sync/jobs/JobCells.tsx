import { useTranslation } from 'react-i18next';
import type { AsyncJob } from '#page/api/JobService.ts';
import { NoValue } from '#page/components/NoValue.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { useCopy } from '#page/components/useCopy.ts';
import { useToast } from '#page/components/useToast.tsx';
import { JobTypeIcon, jobTypeLabel } from './JobTypeIcon.tsx';

const MOST_LOGOS = 3;

export function JobAccountsCell({ job }: { job: AsyncJob }) {
  const accounts = job.accountList ?? [];
  const [first] = accounts;
  if (!first) return <NoValue />;
  const types = [...new Set(accounts.map(({ type }) => type))];
  const names = accounts.map(({ name }) => name).join(', ');
  return (
    <span className="flex min-w-0 items-center gap-2.5">
      <span className="flex shrink-0 -space-x-2.5 *:ring-2 *:ring-card">
        {types.slice(0, MOST_LOGOS).map(type => (
          <ProviderLogo key={type ?? ''} type={type} />
        ))}
      </span>
      <span className="min-w-0 leading-4">
        <span className="block truncate font-medium" title={names}>
          {types.length > MOST_LOGOS ? `(${accounts.length})` : names}
        </span>
        {accounts.length === 1 && (
          <span className="block truncate font-mono text-[11px] text-muted-foreground">{first.id}</span>
        )}
      </span>
    </span>
  );
}

export function JobTypeCell({ job }: { job: AsyncJob }) {
  const { t } = useTranslation('sync');
  const toast = useToast();
  const { copy } = useCopy();
  const copyId = async () => {
    if (await copy(job.id)) toast.success(t('copiedId'));
    else toast.error(t('copyFailed'));
  };
  return (
    <span className="flex min-w-0 items-center gap-2.5">
      <JobTypeIcon type={job.type} />
      <span className="min-w-0 leading-4">
        <span className="block truncate font-medium">{jobTypeLabel(job.type)}</span>
        <button
          type="button"
          title={`${job.id} · ${t('clickToCopy')}`}
          className="block max-w-[180px] truncate rounded-[3px] font-mono text-[11px] text-muted-foreground hover:text-foreground"
          onClick={() => void copyId()}
        >
          {job.id}
        </button>
      </span>
    </span>
  );
}
