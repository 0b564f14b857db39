/*
 * Renders the inside of a send menu from the state that `useNotifyChannels` hands over, holding
 * none of its own. Either the reason why the channels are unknown is shown with an entry to retry,
 * or one entry per channel, switched-off ones included but disabled. Choosing an entry calls
 * `send`, and the result comes back through `sending` and `sentId` on the next render.
 */
import { Check, RotateCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { OffMark } from '#page/components/channels/OffMark.tsx';
import { DropdownMenuItem } from '#page/components/DropdownMenu.tsx';
import { Spinner } from '#page/components/Spinner.tsx';
import { channelLanguageLabel, webhookLogo } from '#page/config/channelKinds.ts';
import type { NotifyChannels } from './useNotifyChannels.ts';

/** A menu's entry for each channel. The menu stays open, to show how the sending went. */
export function ChannelItems({ channels }: { channels: NotifyChannels }) {
  const { t } = useTranslation('notification');
  const { webhooks, failure, retry, sending, sentId, send } = channels;
  const aside = 'shrink-0 text-caption text-muted-foreground';
  // `failure` is null once the channels are known, so an error that comes after that leaves the
  // list in place.
  if (failure) {
    return (
      <>
        <div className="max-w-64 px-2 py-1.5 text-destructive wrap-anywhere">{failure}</div>
        <DropdownMenuItem
          onSelect={event => {
            event.preventDefault();
            void retry();
          }}
        >
          <RotateCw aria-hidden className="text-muted-foreground" />
          {t('common:queryError.retry')}
        </DropdownMenuItem>
      </>
    );
  }
  return webhooks.map(channel => {
    const logo = webhookLogo(channel.type);
    // `sending` is a set, so several channels can be at work at once, each blocking only its own
    // entry, while `sentId` marks one at most.
    const isSending = sending.has(channel.id);
    return (
      <DropdownMenuItem
        key={channel.id}
        data-press-once=""
        disabled={!channel.enabled || isSending}
        onSelect={event => {
          event.preventDefault();
          void send(channel);
        }}
      >
        <span className="size-5 shrink-0 overflow-hidden rounded-[5px]">{logo && <img src={logo} alt="" />}</span>
        <span className="min-w-0 flex-1 truncate">{channel.name}</span>
        <span className={aside}>{channelLanguageLabel(channel.language)}</span>
        <OffMark channel={channel} />
        {isSending && <Spinner />}
        {sentId === channel.id && <Check aria-hidden className="text-success" />}
      </DropdownMenuItem>
    );
  });
}
