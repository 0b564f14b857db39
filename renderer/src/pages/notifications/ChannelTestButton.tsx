import { Send } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { WithTooltip } from '#page/components/WithTooltip.tsx';
import { WorkButton } from '#page/components/WorkButton.tsx';
import { isEmailType } from '#page/config/channelKinds.ts';
import { useChannelActions } from './useChannelActions.ts';

interface ChannelTestButtonProps {
  channel: NotificationChannel;
  iconOnly?: boolean;
}

export function ChannelTestButton({ channel, iconOnly = false }: ChannelTestButtonProps) {
  const { t } = useTranslation('notification');
  const { testing: atWork, test } = useChannelActions();
  const testing = atWork.has(channel.id);
  const isEmail = isEmailType(channel.type);
  return (
    <WithTooltip tip={t(isEmail ? 'testEmailUnsupported' : 'testTip')} delay={300}>
      {/* A disabled button hears no pointer: what it stands in tells why. */}
      <span data-no-row-click="" className="inline-flex">
        <WorkButton
          Icon={Send}
          working={testing}
          variant={iconOnly ? 'ghost' : 'secondary'}
          size="sm"
          aria-label={t('test')}
          className={iconOnly ? 'w-8 px-0' : ''}
          disabled={testing || isEmail}
          onClick={() => test(channel)}
        >
          {!iconOnly && t('test')}
        </WorkButton>
      </span>
    </WithTooltip>
  );
}
