import { useQuery } from '@tanstack/react-query';
import { Check, Mail, MessageSquare, Send } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DimensionFilter, TimePeriod } from '#common/billRecords.ts';
import { isVtagGroupBy } from '#common/virtualTags.ts';
import { errorMessage } from '#page/api/errorMessage.ts';
import { useGrant } from '#page/api/GrantContext.tsx';
import { NotificationService } from '#page/api/NotificationService.ts';
import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { qk } from '#page/api/queryKeys.ts';
import { delocalizeVtagUnassignedGroupKey } from '#page/api/virtualTagLabels.ts';
import { Button } from '#page/components/Button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuTrigger,
} from '#page/components/DropdownMenu.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { useToast } from '#page/components/useToast.tsx';
import { LOCALES } from '#page/config/i18n.ts';

interface GroupNotifyButtonProps {
  accountId: string;
  groupBy: string;
  groupKey: string;
  granularity: string;
  timePeriod: TimePeriod;
  currency: string;
  dims: DimensionFilter[];
  tag?: DimensionFilter | null | undefined;
}

const FRESH = 30_000;

/** Sends the bill of one group to a notification channel. */
export function GroupNotifyButton({ accountId, groupBy, groupKey, currency, tag, ...view }: GroupNotifyButtonProps) {
  const { t } = useTranslation('notification');
  const toast = useToast();
  const { rbacAccessId = '' } = useGrant();
  const [sending, setSending] = useState<readonly string[]>([]);
  const [sent, setSent] = useState('');
  const { data } = useQuery({
    queryKey: qk.channels.list(),
    queryFn: NotificationService.listWebhook,
    staleTime: FRESH,
  });
  const channels = data?.data?.webhookList ?? [];

  async function send({ id, name }: NotificationChannel) {
    setSending(ids => [...ids, id]);
    setSent('');
    const sentKey = isVtagGroupBy(groupBy) ? delocalizeVtagUnassignedGroupKey(groupKey) : groupKey;
    const group = { topic: 'ABillGroup' as const, accountId, groupBy, groupKey: sentKey };
    const payload = { ...view, ...group, ...(tag && { tag }), toCurrency: currency };
    try {
      await NotificationService.notifyViaWebhook({ webhookId: id, payload, rbacAccessId });
      setSent(id);
      toast.success(t('notifySent', { name }));
    } catch (error) {
      toast.error(errorMessage(error) || t('notifyFailed'));
    } finally {
      setSending(ids => ids.filter(each => each !== id));
    }
  }

  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button variant="ghost" size="icon" className="size-7" title={t('notifyGroup')} aria-label={t('notifyGroup')}>
          <Send aria-hidden className="size-3.5" />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="max-w-80">
        <DropdownMenuLabel className="normal-case">{t('notifyGroup')}</DropdownMenuLabel>
        {channels.length === 0 && <div className="px-2 py-1.5 text-muted-foreground">{t('noChannels')}</div>}
        {channels.map(channel => (
          <ChannelItem
            key={channel.id}
            channel={channel}
            sending={sending.includes(channel.id)}
            sent={sent === channel.id}
            onSend={() => void send(channel)}
          />
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

interface ChannelItemProps {
  channel: NotificationChannel;
  sending: boolean;
  sent: boolean;
  onSend: () => void;
}

function ChannelItem({ channel: { name, type, language, enabled }, sending, sent, onSend }: ChannelItemProps) {
  const { t } = useTranslation('notification');
  const KindIcon = type.toLowerCase() === 'email' ? Mail : MessageSquare;
  const aside = 'shrink-0 text-caption text-muted-foreground';
  return (
    <DropdownMenuItem
      disabled={!enabled || sending}
      onSelect={event => {
        // The menu stays, to show how it went.
        event.preventDefault();
        onSend();
      }}
    >
      <KindIcon aria-hidden className="text-muted-foreground" />
      <span className="min-w-0 flex-1 truncate">{name}</span>
      <span className={aside}>{LOCALES.find(({ code }) => code === language)?.nativeLabel ?? 'English'}</span>
      {!enabled && <span className={aside}>{t('off')}</span>}
      {sending && <Spinner />}
      {sent && <Check aria-hidden className="text-success" />}
    </DropdownMenuItem>
  );
}
