import { useTranslation } from 'react-i18next';
import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { Switch } from '#page/components/Switch.tsx';
import { useChannelActions } from './useChannelActions.ts';

interface ChannelSwitchProps {
  channel: NotificationChannel;
  which: 'enabled' | 'notify';
}

export function ChannelSwitch({ channel, which }: ChannelSwitchProps) {
  const { t } = useTranslation('notification');
  const actions = useChannelActions();
  return (
    <span data-no-row-click="" className="inline-flex align-middle">
      <Switch
        size="sm"
        aria-label={t(which === 'enabled' ? 'enable' : 'notifyEnable')}
        checked={channel[which] ?? false}
        disabled={actions.toggling.has(channel.id)}
        onCheckedChange={on => actions.toggle(channel, which, on)}
      />
    </span>
  );
}
