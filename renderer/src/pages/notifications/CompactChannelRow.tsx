import { Trash2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { labelled } from '#page/config/labelled.ts';
import { ChannelIdentity } from './ChannelIdentity.tsx';
import { ChannelSwitch } from './ChannelSwitch.tsx';
import { ChannelTestButton } from './ChannelTestButton.tsx';

interface CompactChannelRowProps {
  channel: NotificationChannel;
  onEdit: () => void;
  onDelete: () => void;
}

/** In pixels; below it the switches get a line of their own. */
const ONE_LINE_WIDTH = 540;

/** A channel where the table has no room. */
export function CompactChannelRow({ channel, onEdit, onDelete }: CompactChannelRowProps) {
  const { t } = useTranslation('notification');
  const { ref, compact } = useOverflowMode(ONE_LINE_WIDTH);
  return (
    <div ref={ref} className="relative border-t border-rule first:border-t-0 hover:bg-accent/55">
      <button
        type="button"
        aria-label={labelled(t('edit'), channel.name)}
        className="absolute inset-0 focus-visible:-outline-offset-2"
        onClick={onEdit}
      />
      {/* Lies over the button, which takes every press that no control takes. */}
      <div className="pointer-events-none relative flex flex-wrap items-center gap-x-5 gap-y-2 px-4 py-2">
        <span className="min-w-0 flex-1 basis-0">
          <ChannelIdentity channel={channel} />
        </span>
        <span className={cn('pointer-events-auto flex items-center gap-5', compact && 'order-3 w-full pl-10')}>
          {(['notify', 'enabled'] as const).map(which => (
            <span key={which} className="flex items-center gap-2 text-caption text-muted-on-shell">
              {t(which === 'notify' ? 'notifyEnable' : 'enable')}
              <ChannelSwitch channel={channel} which={which} />
            </span>
          ))}
        </span>
        <span className="pointer-events-auto flex items-center">
          <ChannelTestButton iconOnly channel={channel} />
          <IconButton label={t('delete')} onClick={onDelete}>
            <Trash2 aria-hidden />
          </IconButton>
        </span>
      </div>
    </div>
  );
}
