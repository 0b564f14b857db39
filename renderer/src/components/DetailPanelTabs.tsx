import { type ReactNode, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from './classNames.ts';

export interface DetailPanelTab {
  id: string;
  label: ReactNode;
  content: ReactNode;
}

interface DetailPanelTabsProps {
  tabs: readonly DetailPanelTab[];
  contentClassName?: string;
  actions?: ReactNode | ((activeId: string) => ReactNode);
}

/** The sections of a detail panel. */
export function DetailPanelTabs({ tabs, contentClassName, actions }: DetailPanelTabsProps) {
  const { t } = useTranslation('common');
  const [held, setHeld] = useState(tabs[0]?.id);
  const panelId = useId();
  const active = tabs.find(tab => tab.id === held) ?? tabs[0];
  if (!active) return <div className="py-4 text-center text-muted-foreground">{t('detailPanel.empty')}</div>;

  const shownActions = typeof actions === 'function' ? actions(active.id) : actions;
  return (
    <div className="min-w-0">
      <div role="tablist" aria-label={t('detailPanel.aria')} className="flex flex-wrap gap-1">
        {tabs.map(tab => (
          <button
            key={tab.id}
            type="button"
            role="tab"
            aria-selected={tab === active}
            aria-controls={panelId}
            onClick={() => setHeld(tab.id)}
            className={cn(
              'h-[26px] rounded-control px-2.5 text-caption font-medium text-muted-foreground transition-colors duration-150',
              'hover:text-foreground',
              tab === active && 'bg-info/14 text-info-ink ring-1 ring-info/30 ring-inset hover:text-info-ink',
            )}
          >
            {tab.label}
          </button>
        ))}
      </div>
      <div id={panelId} role="tabpanel" className={cn('min-h-[120px] pt-3', contentClassName)}>
        {shownActions && <div className="mb-3 flex flex-wrap items-center gap-2">{shownActions}</div>}
        <div key={active.id}>{active.content}</div>
      </div>
    </div>
  );
}
