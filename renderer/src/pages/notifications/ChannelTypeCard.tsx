import { ChevronRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { ChannelLogo } from '#page/components/channels/ChannelLogo.tsx';
import { KindTag } from '#page/components/channels/KindTag.tsx';

/** Starts a channel of one kind. */
export function ChannelTypeCard({ type, onClick }: { type: string; onClick: () => void }) {
  const { t } = useTranslation('notification');
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex h-14 min-w-0 items-center gap-3 rounded-card border border-border bg-card px-4 text-left transition-colors duration-150 hover:bg-accent"
    >
      <ChannelLogo type={type} />
      <span className="flex min-w-0 flex-wrap items-center gap-x-3">
        <span className="truncate font-medium">{t(type)}</span>
        <KindTag type={type} />
      </span>
      <ChevronRight aria-hidden className="ml-auto size-4 shrink-0 text-muted-foreground" />
    </button>
  );
}
