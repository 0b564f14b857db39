import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { NotificationService } from '#page/api/NotificationService.ts';
import type { NotificationChannel } from '#page/api/notificationRecords.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useChannels } from '#page/api/useChannels.ts';
import { useReread } from '#page/api/useReread.ts';
import { QueryErrorState } from '#page/components/QueryErrorState.tsx';
import { WEBHOOK_TYPE_LIST } from '#page/config/channelKinds.ts';
import { ChannelFormModal } from './ChannelFormModal.tsx';
import { ChannelList } from './ChannelList.tsx';
import { ChannelTypeCard } from './ChannelTypeCard.tsx';
import { DeleteChannelDialog } from './DeleteChannelDialog.tsx';

/** What the editor is open on: a channel, or the kind of a new one. */
interface Edited {
  channel?: NotificationChannel;
  initialType?: string;
}

export function NotificationChannelManager() {
  const { t } = useTranslation('notification');
  const list = useChannels();
  const smtp = useAsyncData(() => NotificationService.getSmtpDefault(), [], { name: qk.notifications.smtp() });
  const reread = useReread();
  const [open, setOpen] = useState(false);
  const [edited, setEdited] = useState<Edited>({});
  const [doomed, setDoomed] = useState<NotificationChannel | null>(null);

  const edit = (next: Edited) => {
    setEdited(next);
    setOpen(true);
  };
  return (
    <div className="flex flex-col gap-3">
      <h2 className="px-1 text-title font-semibold">{t('channelTypesTitle')}</h2>
      <div className="grid grid-cols-[repeat(auto-fit,minmax(220px,1fr))] gap-3">
        {WEBHOOK_TYPE_LIST.map(type => (
          <ChannelTypeCard key={type} type={type} onClick={() => edit({ initialType: type })} />
        ))}
      </div>
      {list.cause && !list.known ? (
        <QueryErrorState error={list.cause} onRetry={list.refresh} />
      ) : (
        <ChannelList list={list} onEdit={channel => edit({ channel })} onDelete={setDoomed} />
      )}
      <ChannelFormModal
        open={open}
        {...edited}
        smtp={smtp.data?.data?.smtp}
        onClose={() => setOpen(false)}
        onSaved={() => void reread(qk.channels.list())}
      />
      {doomed && <DeleteChannelDialog channel={doomed} onClose={() => setDoomed(null)} />}
    </div>
  );
}
