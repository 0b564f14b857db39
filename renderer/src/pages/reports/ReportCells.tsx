import { PenLine, Send, Trash2 } from 'lucide-react';
import { createContext, type ReactNode, useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { ChannelLogo } from '#page/components/channels/ChannelLogo.tsx';
import { KindTag } from '#page/components/channels/KindTag.tsx';
import { OffMark } from '#page/components/channels/OffMark.tsx';
import { cn } from '#page/components/classNames.ts';
import { RowActionsMenu } from '#page/components/RowActionsMenu.tsx';
import { Switch } from '#page/components/Switch.tsx';
import { NfScopeCell } from './scope/NfScopeCell.tsx';
import type { ReportScopeContext } from './scope/ReportScopeContext.ts';
import type { InvalidReason } from './scope/reportScopes.ts';
import { labelled } from '#page/config/labelled.ts';
import { useScheduleWords } from './ScheduleText.tsx';
import { useReportActions } from './useReportActions.ts';
import type { SubscriptionRow } from '#page/api/useSubscriptions.ts';

/** A report and whether its scope still holds. */
export type OverviewRow = SubscriptionRow & { invalidReason: InvalidReason | undefined };

export const ScopeLookup = createContext<ReportScopeContext | null>(null);

/** Whether a report isn't sent any more, whatever its switch says. */
export const isInvalid = ({ nf, invalidReason }: OverviewRow) => invalidReason !== undefined || !!nf.hasLostShare;

const isOn = (row: OverviewRow) => row.nf.enabled && !isInvalid(row);

/** Reports that nobody gets are paler; their switch and menu are not. */
export const dimmed = (row: OverviewRow) => (!isOn(row) || !row.channel.enabled) && 'opacity-50';

export function ScopeCell({ row, note }: { row: OverviewRow; note?: ReactNode }) {
  const ctx = useContext(ScopeLookup);
  return (
    <div className={cn(dimmed(row))}>
      {ctx && <NfScopeCell nf={row.nf} ctx={ctx} invalidReason={row.invalidReason} note={note} />}
    </div>
  );
}

/** All that a narrow list has room for: what a report covers, and below it the report. */
export function CompactCell({ row }: { row: OverviewRow }) {
  const { t } = useTranslation('notification');
  const { name, spec } = row.nf;
  const schedule = useScheduleWords(spec);
  const { enabled, name: channel } = row.channel;
  return <ScopeCell row={row} note={[name, enabled ? channel : labelled(channel, t('off')), schedule].join(' · ')} />;
}

export function NameCell({ row }: { row: OverviewRow }) {
  const { nf, channel } = row;
  return (
    <div className={cn('flex min-w-0 items-center gap-3', dimmed(row))}>
      <ChannelLogo type={channel.type} />
      <div className="min-w-0">
        <div className="flex flex-wrap items-center gap-x-2">
          <span className="truncate font-semibold">{nf.name}</span>
          <KindTag type={channel.type} />
          <OffMark channel={channel} />
        </div>
        {/* Several channels may get reports of one name. */}
        <div title={channel.name} className="truncate text-[11px] leading-4 text-muted-on-shell">
          {channel.name}
          <span className="font-mono">{` · ${nf.id}`}</span>
        </div>
      </div>
    </div>
  );
}

export function EnableCell({ row }: { row: OverviewRow }) {
  const { t } = useTranslation('notification');
  const { busy, toggle } = useReportActions();
  return (
    <span data-no-row-click="" className="inline-flex align-middle">
      <Switch
        size="sm"
        aria-label={t('enable')}
        checked={isOn(row)}
        disabled={busy.has(row.nf.id) || row.invalidReason !== undefined}
        onCheckedChange={on => toggle(row, on)}
      />
    </span>
  );
}

export function ActionsCell({ row }: { row: OverviewRow }) {
  const { t } = useTranslation('notification');
  const { busy, canSend, sendNow, edit, remove } = useReportActions();
  const holds = row.invalidReason === undefined && canSend;
  const icon = 'text-muted-foreground';
  return (
    <RowActionsMenu
      label={t('actions')}
      actions={[
        {
          label: t('send'),
          icon: <Send aria-hidden className={icon} />,
          disabled: !holds || busy.has(row.nf.id),
          onSelect: () => sendNow(row),
        },
        {
          label: t('editSchedule'),
          icon: <PenLine aria-hidden className={icon} />,
          disabled: !holds,
          onSelect: () => edit(row),
        },
        { label: t('delete'), icon: <Trash2 aria-hidden />, destructive: true, onSelect: () => remove(row) },
      ]}
    />
  );
}
