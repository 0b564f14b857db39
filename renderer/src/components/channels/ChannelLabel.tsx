import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { ChannelLogo } from './ChannelLogo.tsx';
import { OffMark } from './OffMark.tsx';

interface ChannelLabelProps {
  channel: Pick<NotificationChannel, 'type' | 'name' | 'enabled'>;
  /** The second line. */
  detail?: string | undefined;
}

/** A channel among others to choose from. */
export function ChannelLabel({ channel, detail }: ChannelLabelProps) {
  return (
    <span className="flex min-w-0 items-center gap-2.5">
      <ChannelLogo type={channel.type} size={detail === undefined ? 'xs' : 'sm'} />
      <span className="min-w-0 leading-[18px]">
        <span className="flex items-baseline gap-1.5">
          <span className="truncate">{channel.name}</span>
          <OffMark channel={channel} />
        </span>
        {detail !== undefined && <span className="block truncate text-caption text-muted-foreground">{detail}</span>}
      </span>
    </span>
  );
}
