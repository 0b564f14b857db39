import { Check, Send } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { ChannelLogo } from '#page/components/channels/ChannelLogo.tsx';
import { OffMark } from '#page/components/channels/OffMark.tsx';
import {
  DropdownMenuItem,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
} from '#page/components/DropdownMenu.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { channelLanguageLabel } from '#page/config/channelKinds.ts';
import { useAnomalyNotify } from './useAnomalyNotify.ts';

/** An entry of a menu that sends what the menu is about to a notification channel. */
export function AnomalyNotifySubmenu({ onSend }: { onSend: (channelId: string) => Promise<unknown> }) {
  const { t } = useTranslation('notification');
  const notify = useAnomalyNotify(onSend);
  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger disabled={notify.noChannels}>
        <Send aria-hidden className="text-success" />
        {t('notifyView')}
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent sideOffset={2} alignOffset={-4} className="max-w-80">
        <ChannelItems {...notify} />
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  );
}

function ChannelItems({ webhooks, sendingId, sentId, send }: ReturnType<typeof useAnomalyNotify>) {
  const aside = 'shrink-0 text-caption text-muted-foreground';
  return webhooks.map(channel => {
    const { id, name, type, language, enabled } = channel;
    return (
      <DropdownMenuItem
        key={id}
        disabled={!enabled || sendingId === id}
        onSelect={event => {
          // The menu stays, to show how it went.
          event.preventDefault();
          void send(channel);
        }}
      >
        <ChannelLogo type={type} size="xs" />
        <span className="min-w-0 flex-1 truncate">{name}</span>
        <span className={aside}>{channelLanguageLabel(language === 'zh' ? 'zh' : 'en')}</span>
        <OffMark channel={channel} />
        {sendingId === id ? <Spinner /> : sentId === id && <Check aria-hidden className="text-success" />}
      </DropdownMenuItem>
    );
  });
}
