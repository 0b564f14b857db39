import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { percentText } from '#common/percentText.ts';
import type { VTagKey } from '#page/api/VtService.ts';
import { Identity } from '#page/components/Identity.tsx';
import { Progress } from '#page/components/Progress.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { SegmentedSwitch } from '#page/components/SegmentedSwitch.tsx';
import { KeyAvatar } from '../values/marks.tsx';

/** Undefined until it is known. */
interface Counts {
  all: number | undefined;
  free: number | undefined;
}

interface AssignHeaderProps {
  account: ProvAccount;
  vTag: VTagKey;
  keyIndex: number;
  onlyFree: boolean;
  onOnlyFreeChange: (onlyFree: boolean) => void;
  /** Of what is on show. */
  counts: Counts;
  whole: Counts;
  /** What of it has a value. */
  assigned: number | undefined;
  applyState: ReactNode;
  children: ReactNode;
}

/** Which account gets values of which key, and how far it has come. */
export function AssignHeader({
  account,
  vTag,
  keyIndex,
  onlyFree,
  onOnlyFreeChange,
  counts,
  whole,
  assigned,
  applyState,
  children,
}: AssignHeaderProps) {
  const { t } = useTranslation('vt');
  const percent = assigned === undefined ? undefined : whole.all ? (assigned / whole.all) * 100 : 0;
  const tab = (label: string, count: number | undefined) => (
    <span className="flex items-center gap-1.5">
      {label}
      <span className="tnum text-muted-foreground">{count ?? '—'}</span>
    </span>
  );
  return (
    <header className="flex min-h-[54px] shrink-0 flex-wrap items-center gap-x-4 gap-y-2 rounded-card border border-border bg-card px-3 py-1.5">
      <Identity mark={<ProviderLogo type={account.type} />} name={account.name} id={account.id} />
      <SegmentedSwitch
        value={onlyFree ? 'free' : 'all'}
        options={[
          { value: 'all', label: tab(t('account.all'), counts.all) },
          { value: 'free', label: tab(t('unassigned'), counts.free) },
        ]}
        onChange={next => onOnlyFreeChange(next === 'free')}
      />
      {applyState}
      <div className="ml-auto flex flex-wrap items-center gap-x-4 gap-y-2">
        <span className="flex min-w-0 items-center gap-2" title={t('account.editingKey', { key: vTag.key })}>
          <KeyAvatar index={keyIndex} name={vTag.key} />
          <span className="max-w-40 truncate font-medium">{vTag.key}</span>
        </span>
        <span
          className="tnum flex items-center gap-2.5"
          title={t('account.progress', { done: assigned ?? '—', total: whole.all ?? '—' })}
        >
          <Progress
            value={percent ?? 0}
            aria-label={t('account.editingKey', { key: vTag.key })}
            className="h-1.5 w-28"
          />
          <span className="w-15 text-right font-medium">{percent === undefined ? '—' : percentText(percent)}</span>
        </span>
        {children}
      </div>
    </header>
  );
}
