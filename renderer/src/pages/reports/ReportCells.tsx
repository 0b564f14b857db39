import { PenLine, Send, Trash2 } from 'lucide-react';
import { createContext, useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { ChannelLogo } from '#page/components/channels/ChannelLogo.tsx';
import { KindTag } from '#page/components/channels/KindTag.tsx';
import { cn } from '#page/components/classNames.ts';
import { RowActionsMenu } from '#page/components/RowActionsMenu.tsx';
import { Switch } from '#page/components/Switch.tsx';
import { NfScopeCell } from './scope/NfScopeCell.tsx';
import type { ReportScopeContext } from './scope/ReportScopeContext.ts';
import type { InvalidReason } from './scope/reportScopes.ts';
import { useReportActions } from './useReportActions.ts';
import type { SubscriptionRow } from '#page/api/useSubscriptions.ts';

/** A report and whether its scope still holds. */
export type OverviewRow = SubscriptionRow & { invalidReason: InvalidReason | undefined };

export const ScopeLookup = createContext<ReportScopeContext | null>(null);

/** Reports that are off are paler; their switch and menu are not. */
export const dimmed = ({ nf }: OverviewRow) => !nf.enabled && 'opacity-50';

export function ScopeCell({ row, compact = false }: { row: OverviewRow; compact?: boolean }) {
  const ctx = useContext(ScopeLookup);
  return (
    <div className={cn(!compact && dimmed(row))}>
      {ctx && <NfScopeCell nf={row.nf} ctx={ctx} invalidReason={row.invalidReason} compact={compact} />}
    </div>
  );
}

/** `compact`: what the report covers stands below its name, in place of a column of its own. */
export function NameCell({ row, compact }: { row: OverviewRow; compact: boolean }) {
  const { nf, channel } = row;
  return (
    <div className={cn('flex min-w-0 items-center gap-3', dimmed(row))}>
      <ChannelLogo type={channel.type} />
      <div className="min-w-0">
        <div className="flex flex-wrap items-center gap-x-2">
          <span className="truncate font-semibold">{nf.name}</span>
          <KindTag type={channel.type} />
        </div>
        {compact ? (
          <ScopeCell compact row={row} />
        ) : (
          <div className="truncate font-mono text-[11px] leading-4 text-muted-on-shell">{nf.id}</div>
        )}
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
        checked={row.nf.enabled}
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
