import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { Button } from '#page/components/Button.tsx';
import { ChannelLabel } from '#page/components/channels/ChannelLabel.tsx';
import { Select } from '#page/components/Select.tsx';
import { FormField } from './formParts.tsx';

interface ChannelFieldProps {
  channels: readonly NotificationChannel[];
  value: string;
  onChange: (channelId: string) => void;
  /** The second line of a channel. */
  describe: (channel: NotificationChannel) => string;
  /** Leaves the form, for the page of the channels. */
  onLeave: () => void;
}

/** Where alerts go. */
export function ChannelField({ channels, value, onChange, describe, onLeave }: ChannelFieldProps) {
  const { t } = useTranslation('bills');
  const navigate = useNavigate();
  return (
    <FormField label={t('anomaly.subscribeTarget')} required>
      {channels.length === 0 ? (
        <div className="rounded-card border border-dashed border-border px-3 py-2.5 text-muted-foreground">
          {t('anomaly.noWebhookHint')}
          <Button
            variant="link"
            size="sm"
            className="h-6 px-1.5"
            onClick={() => {
              onLeave();
              void navigate('/notifications');
            }}
          >
            {t('anomaly.openChannels')}
          </Button>
        </div>
      ) : (
        <Select
          ariaLabel={t('anomaly.subscribeTarget')}
          placeholder={t('anomaly.selectWebhook')}
          className="h-12"
          value={value}
          onChange={onChange}
          options={channels.map(channel => ({
            value: channel.id,
            label: <ChannelLabel channel={channel} detail={describe(channel)} />,
          }))}
        />
      )}
    </FormField>
  );
}
