/*
 * Draws a sidebar button while an update is available, downloading or ready, and leaves what a
 * click does to its caller. The text is the percentage during a download and otherwise the same
 * message as in the settings.
 */
import { Download } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { useSidebar } from '../sidebar/SidebarContext.tsx';
import { downloadedPercent, updateMessage } from './updateView.ts';
import { useDesktopUpdate } from './useDesktopUpdate.ts';

/** Tells in the sidebar of an update on offer, and how far its download has come. */
export function UpdateNotice({ onOpen }: { onOpen: () => void }) {
  const { t } = useTranslation('settings');
  const collapsed = useSidebar().state === 'collapsed';
  const update = useDesktopUpdate();
  // Narrower than isUpdateActive: after a failed download this button goes, though the settings
  // still offer the update.
  if (!update || !['available', 'downloading', 'ready'].includes(update.phase)) return null;
  const downloading = update.phase === 'downloading';
  // A collapsed sidebar leaves only the icon, so the title and the label for screen readers have
  // to name the button.
  return (
    <button
      type="button"
      aria-label={t('updates.title')}
      title={t('updates.title')}
      className={cn(
        'my-2 flex h-8 items-center gap-2 rounded-control bg-brand/12 text-caption font-medium text-brand-ink transition-colors duration-120 hover:bg-brand/20',
        collapsed ? 'w-8 justify-center' : 'w-full px-2.5 text-left',
      )}
      onClick={onOpen}
    >
      <Download aria-hidden className="size-4 shrink-0" />
      {!collapsed && (
        <span className="tnum truncate">
          {downloading ? `${downloadedPercent(update)}%` : t(updateMessage(update), { version: update.latest })}
        </span>
      )}
    </button>
  );
}
