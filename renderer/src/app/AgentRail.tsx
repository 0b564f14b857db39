import { X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { AGENT_NAME } from './titlebar/AgentButton.tsx';

interface AgentRailProps {
  visible: boolean;
  /** Floats over the page instead of taking a column of its own. */
  overlay: boolean;
  onClose: () => void;
}

export function AgentRail({ visible, overlay, onClose }: AgentRailProps) {
  const { t } = useTranslation('common');
  if (!visible) return null;
  return (
    <aside
      aria-label={AGENT_NAME}
      className={cn(
        'app-no-drag flex w-[390px] shrink-0 flex-col border-l border-border bg-background',
        overlay && 'absolute inset-y-0 right-0 z-200 max-w-full shadow-float',
      )}
    >
      <header className="flex h-10 shrink-0 items-center justify-between border-b border-border pr-2 pl-4 font-semibold">
        {AGENT_NAME}
        <IconButton label={t('action.close')} onClick={onClose}>
          <X aria-hidden />
        </IconButton>
      </header>
      <p className="m-auto text-muted-foreground">{t('state.comingSoon')}</p>
    </aside>
  );
}
