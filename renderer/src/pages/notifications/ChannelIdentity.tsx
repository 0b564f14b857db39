import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { ChannelLogo } from '#page/components/channels/ChannelLogo.tsx';
import { KindTag } from '#page/components/channels/KindTag.tsx';
import { cn } from '#page/components/classNames.ts';

/** A channel's mark, name and id; paler while it is off. */
export function ChannelIdentity({ channel }: { channel: NotificationChannel }) {
  return (
    <span className={cn('flex min-w-0 items-center gap-3', !channel.enabled && 'opacity-50')}>
      <ChannelLogo type={channel.type} />
      <span className="min-w-0">
        <span className="flex items-center gap-2">
          <span className="truncate font-medium">{channel.name}</span>
          <KindTag type={channel.type} />
        </span>
        <span className="block truncate font-mono text-[11px] leading-4 text-muted-on-shell">{channel.id}</span>
      </span>
    </span>
  );
}
