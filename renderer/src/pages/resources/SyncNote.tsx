import { useTranslation } from 'react-i18next';
import { formatDateTime } from '#common/time.ts';
import { Spinner } from '#page/components/Spinner.tsx';
import { labelled } from '#page/config/labelled.ts';

interface SyncNoteProps {
  /** Accounts. */
  running: number;
  /** When the last one ended; empty when that isn't known. */
  lastSynced?: string;
}

/** How fresh the inventory is. */
export function SyncNote({ running, lastSynced }: SyncNoteProps) {
  const { t } = useTranslation('resource');
  if (running > 0) {
    return (
      <output className="flex items-center gap-1.5 whitespace-nowrap">
        <Spinner className="size-3.5 shrink-0" />
        {t('sync.running', { count: running })}
      </output>
    );
  }
  return lastSynced ? <span className="tnum">{labelled(t('sync.lastSynced'), formatDateTime(lastSynced))}</span> : null;
}
