/*
 * Lists the alert rules of one budget, each with a switch, and opens the dialogs that create,
 * change or delete one. Rules and channels come from separate reads: without the rules there is no
 * list, while a failed read of the channels only adds a notice. The rows find their channel by
 * webhookId. The dialogs hang on two pieces of state, edited and deleted, and are unmounted when
 * these go back to null.
 */
import { Pencil, Plus, RefreshCw, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { percentText } from '#common/percentText.ts';
import { type BudgetAlertRule, BudgetService } from '#page/api/BudgetService.ts';
import { type Channels, useChannels } from '#page/api/useChannels.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useReread } from '#page/api/useReread.ts';
import { Badge } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { ChannelLogo } from '#page/components/channels/ChannelLogo.tsx';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { RefreshStatus } from '#page/components/RefreshStatus.tsx';
import { Skeleton } from '#page/components/Skeleton.tsx';
import { StoredSwitch } from '#page/components/StoredSwitch.tsx';
import { useSave } from '#page/components/useSave.ts';
import { labelled } from '#page/config/labelled.ts';
import { AlertRuleModal } from './AlertRuleModal.tsx';
import { ALERT_RULES, changeAlertRule } from './changeAlertRule.ts';
import { DeleteAlertRuleModal } from './DeleteAlertRuleModal.tsx';

/** Who hears of a budget, and when. */
export function BudgetAlertRulesTable({ budgetId }: { budgetId: string }) {
  const { t } = useTranslation('budget');
  // ALERT_RULES and the budget's id identify this read. The switch below names the same pair when
  // it asks for a new read, so the two places must be changed together.
  const read = useAsyncData(() => BudgetService.listBudgetAlertRules(budgetId), [budgetId], {
    name: [ALERT_RULES],
  });
  const channels = useChannels();
  // Null means shut, 'new' an empty form, and a rule the form for that rule. The dialog itself
  // takes undefined for a new one, so 'new' is translated when it is mounted.
  const [edited, setEdited] = useState<BudgetAlertRule | 'new' | null>(null);
  const [deleted, setDeleted] = useState<BudgetAlertRule | null>(null);
  const reread = useReread();
  // Sends nothing but isEnabled, by the same changeAlertRule that the dialog uses for its own
  // changes.
  const { save } = useSave((rule: BudgetAlertRule, isEnabled: boolean) => changeAlertRule(rule, { isEnabled }), {
    saved: t('common:global.success'),
    failed: t('budget.alertRule.updateFailed'),
  });
  const rules = read.data?.data?.alertRules ?? [];
  if (read.loading) return <LoadingState label={t('common:state.loading')} />;
  // Checked before the rules are drawn, as a failed first read leaves them empty and would look
  // like a budget without rules. If an earlier answer is at hand, the list stays.
  if (read.cause && !read.data) return <QueryErrorState error={read.cause} onRetry={read.refresh} />;

  // One element for two places: the toolbar, and the panel that stands in for an empty list.
  const create = (
    <Button variant="outline" size="sm" onClick={() => setEdited('new')}>
      <Plus aria-hidden />
      {t('budget.alertRule.create')}
    </Button>
  );
  // From a container width of 560px the toolbar moves up by 38px to sit in the heading row of the
  // card around it; below that it keeps a row of its own. Turning a switch saves first and reads
  // the rules again only if that succeeded, so the stored state comes from the engine and not from
  // the click. The threshold is part of the switch's label, which tells the rows' switches apart
  // for screen readers.
  return (
    <>
      <div className="mb-2 flex justify-end gap-2 @min-[560px]:-mt-[38px]">
        <Button variant="ghost" size="sm" disabled={read.refreshing} onClick={() => void read.refresh()}>
          <RefreshCw aria-hidden className={cn(read.refreshing && 'motion-safe:animate-spin')} />
          {t('common:global.refresh')}
        </Button>
        {create}
      </div>
      {channels.cause !== null && (
        <div className="mb-2">
          <RefreshStatus refreshing={channels.refreshing} error={channels.cause} onRetry={channels.refresh} />
        </div>
      )}
      {rules.length === 0 ? (
        <div className="flex flex-col items-center gap-1 rounded-card border border-dashed border-border px-6 py-8 text-center">
          <div className="font-medium">{t('budget.alertRule.noRules')}</div>
          <p className="mb-2 text-muted-foreground">{t('budget.alertRule.noRulesDesc')}</p>
          {create}
        </div>
      ) : (
        <ul>
          {rules.map(rule => (
            <li key={rule.id} className="flex flex-wrap items-center gap-x-3 gap-y-1 border-t border-rule py-2">
              <span className="tnum w-16 font-medium">{percentText(rule.thresholdPercentage)}</span>
              <span className="min-w-0 flex-1">
                <RuleChannel rule={rule} channels={channels} />
                <span className="tnum block text-caption text-muted-foreground">
                  {labelled(t('budget.alertRule.lastAlert'), lastAlert(rule) ?? t('budget.alertRule.never'))}
                </span>
              </span>
              <StoredSwitch
                size="sm"
                aria-label={`${t('budget.alertRule.enabled')} · ${rule.thresholdPercentage}%`}
                stored={rule.isEnabled}
                onTurn={async on => (await save(rule, on)) && reread([ALERT_RULES, budgetId])}
              />
              <span className="flex">
                <IconButton label={t('budget.alertRule.edit')} onClick={() => setEdited(rule)}>
                  <Pencil aria-hidden />
                </IconButton>
                <IconButton label={t('budget.alertRule.delete')} onClick={() => setDeleted(rule)}>
                  <Trash2 aria-hidden />
                </IconButton>
              </span>
            </li>
          ))}
        </ul>
      )}
      {edited && (
        <AlertRuleModal
          budgetId={budgetId}
          rule={edited === 'new' ? undefined : edited}
          channels={channels}
          onClose={() => setEdited(null)}
        />
      )}
      {deleted && <DeleteAlertRuleModal rule={deleted} onClose={() => setDeleted(null)} />}
    </>
  );
}

/** In local time; undefined for a rule that has never spoken. */
function lastAlert({ lastAlertedAt }: BudgetAlertRule): string | undefined {
  // A time in the year 1 counts as no time at all, just like a missing one; formatted, it would
  // read as a very old alert.
  if (!lastAlertedAt || lastAlertedAt.startsWith('0001-01-01')) return undefined;
  const time = new Date(lastAlertedAt);
  // toISOString writes UTC, so the time is first shifted by the local offset. At UTC+2
  // getTimezoneOffset gives -120, so two hours are added and 10:00 UTC reads 12:00. The offset is
  // asked of the alert's own date, which keeps daylight saving right. The slice drops the
  // milliseconds and the Z, leaving YYYY-MM-DD HH:MM:SS. The input must be a readable date, as
  // toISOString throws on an invalid one.
  return new Date(time.getTime() - time.getTimezoneOffset() * 60_000).toISOString().slice(0, 19).replace('T', ' ');
}

/**
 * Names the channel that a rule writes to, or shows why it can't be named.
 */
function RuleChannel({ rule, channels }: { rule: BudgetAlertRule; channels: Channels }) {
  const { t } = useTranslation('budget');
  const channel = channels.channels.find(({ id }) => id === rule.webhookId);
  if (!channel) {
    // A missing channel proves nothing until the list is known: until then a skeleton shows while
    // it loads, and a dash if it isn't loading. Only a known list without the id earns the
    // not-found badge.
    if (!channels.known) return channels.loading ? <Skeleton className="w-28" /> : '—';
    return <Badge variant="destructive">{t('budget.alertRule.webhookNotFound')}</Badge>;
  }
  // A channel that is off keeps its name and gets a badge, because the rule's own switch says
  // nothing about the channel's state.
  return (
    <span className="flex min-w-0 items-center gap-2">
      <ChannelLogo type={channel.type} size="xs" />
      <span title={channel.name} className="truncate">
        {channel.name}
      </span>
      {!channel.enabled && <Badge variant="secondary">{t('notification:disabled')}</Badge>}
    </span>
  );
}
