import type { AnomalySubscription } from '#page/api/anomalySubscription.ts';
import { useChannels } from '#page/api/useChannels.ts';
import { OffMark } from '#page/components/channels/OffMark.tsx';
import { channelNameOf } from './subscriptionNames.ts';

interface SubscribedChannelProps extends Pick<AnomalySubscription, 'webhook'> {
  /** Names the channel's kind, too. */
  withKind?: boolean;
}

/** Where a subscription's alerts go; a channel that is off gets none. */
export function SubscribedChannel({ webhook, withKind = false }: SubscribedChannelProps) {
  const channel = useChannels().channels.find(({ id }) => id === webhook?.id);
  return (
    <span className="flex items-baseline gap-1.5 text-caption text-muted-foreground">
      <span className="truncate">
        {[channelNameOf(webhook), withKind && webhook?.type].filter(Boolean).join(' · ')}
      </span>
      {channel && <OffMark channel={channel} />}
    </span>
  );
}
