import { ScrollText } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { LOCAL_WORKSPACE_ID } from '#common/workspaceRules.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { Dialog } from '#page/components/Dialog.tsx';
import { EngineLogs } from './EngineLogs.tsx';

interface EngineLogsButtonProps {
  /** The engine's id of a failed request; without it the log's latest errors are shown. */
  requestId?: string | undefined;
  /** Makes it an icon of this look instead of a text. */
  className?: string;
}

/** Leads to the log of this machine's engine. Other engines keep theirs to themselves. */
export function EngineLogsButton({ requestId, className }: EngineLogsButtonProps) {
  const { t } = useTranslation('common');
  const { activeId } = useWorkspace();
  const [open, setOpen] = useState(false);
  if (activeId !== LOCAL_WORKSPACE_ID) return null;
  const name = t('apiError.logs');
  return (
    <>
      <button
        type="button"
        aria-label={name}
        title={className && name}
        className={className ?? 'w-fit rounded text-caption underline underline-offset-2 opacity-90 hover:opacity-100'}
        onClick={() => setOpen(true)}
      >
        {className ? <ScrollText aria-hidden className="size-4" /> : name}
      </button>
      <Dialog open={open} onOpenChange={setOpen}>
        <EngineLogs requestId={requestId} />
      </Dialog>
    </>
  );
}
