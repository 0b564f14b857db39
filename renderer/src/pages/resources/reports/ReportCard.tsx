/*
 * Draws one scheduled report as a list item: its name and channel on top, then when it runs and
 * how many accounts it covers. It keeps no state of its own: the row comes in through props, and
 * sending, editing, deleting and switching go straight back out through the callbacks. The switch
 * is given `nf.enabled` from the row, so a change has to come back in a new row to show. While
 * `busy` is set, all the controls are disabled together, so that no second action starts on a
 * report that still has one under way.
 */
import { Clock, Send } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { SubscriptionRow } from '#page/api/useSubscriptions.ts';
import { Button } from '#page/components/Button.tsx';
import { ChannelLogo } from '#page/components/channels/ChannelLogo.tsx';
import { OffMark } from '#page/components/channels/OffMark.tsx';
import { cronPresetLabel } from '#page/components/cronPresetLabel.ts';
import { EditDeleteMenu } from '#page/components/EditDeleteMenu.tsx';
import { Switch } from '#page/components/Switch.tsx';
import { WithTooltip } from '#page/components/WithTooltip.tsx';
import { labelled } from '#page/config/labelled.ts';
import { accountIdsOf } from './resourceReport.ts';

interface ReportCardProps {
  row: SubscriptionRow;
  /** Something is being done with it. */
  busy: boolean;
  /**
   * Gets the state that is wanted, not the one the row has now.
   */
  onTurn: (on: boolean) => void;
  onSend: () => void;
  onEdit: () => void;
  onDelete: () => void;
}

export function ReportCard({ row: { nf, channel }, busy, onTurn, onSend, onEdit, onDelete }: ReportCardProps) {
  const { t } = useTranslation('resource');
  // Zero is falsy, so `named || …` below puts the wording for all accounts in place of a count:
  // two named accounts show 2, while an empty or missing list shows that wording.
  const named = accountIdsOf(nf).length;
  return (
    <li className="rounded-card border border-border bg-card p-3">
      <div className="flex items-center gap-1.5">
        <ChannelLogo type={channel.type} className="mr-1.5" />
        <div className="min-w-0 flex-1">
          <div className="truncate font-semibold" title={nf.name}>
            {nf.name}
          </div>
          <div className="flex items-baseline gap-1.5 text-caption text-muted-foreground">
            <span className="truncate">{channel.name}</span>
            <OffMark channel={channel} />
          </div>
        </div>
        <WithTooltip tip={t('nf.sendNow')} delay={200}>
          <Button
            variant="ghost"
            size="icon"
            className="size-8"
            aria-label={t('nf.sendNow')}
            disabled={busy}
            onClick={onSend}
          >
            <Send aria-hidden />
          </Button>
        </WithTooltip>
        <EditDeleteMenu
          editLabel={t('nf.edit')}
          deleteLabel={t('nf.delete')}
          disabled={busy}
          onEdit={onEdit}
          onDelete={onDelete}
        />
        <Switch
          size="sm"
          className="ml-1"
          aria-label={labelled(t('nf.enabled'), nf.name)}
          checked={nf.enabled}
          disabled={busy}
          onCheckedChange={onTurn}
        />
      </div>
      <div className="tnum mt-2.5 flex flex-wrap items-center gap-x-4 gap-y-1 border-t border-rule pt-2 text-caption text-muted-foreground">
        <span className="inline-flex items-center gap-1.5">
          <Clock aria-hidden className="size-3.5" />
          {cronPresetLabel(nf.spec)}
        </span>
        <span>{labelled(t('nf.coverage'), named || t('nf.coverageAll'))}</span>
      </div>
    </li>
  );
}
