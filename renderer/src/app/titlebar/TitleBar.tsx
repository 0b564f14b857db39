/*
 * Builds the bar from left to right: an inset, one tab strip for each pane group, the buttons for
 * the whole app and the window controls. The bar itself drags the window, so the area with the
 * buttons is marked app-no-drag. It lies at z-400, just below the tab menu and the hover card at
 * z-401 and the drag marks at z-500, which are portalled to the body. Changing one of these layers
 * means checking the others.
 */
import { Globe, Moon, Sun } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useAnyModalOpen } from '#page/components/modalRegistry.ts';
import { CONTROLS_W, isMac, WindowControls } from '#page/components/WindowControls.tsx';
import { EngineLogsButton } from '#page/pages/engineLogs/index.ts';
import { usePanes } from '../context/PanesContext.tsx';
import { useSettings } from '../context/SettingsContext.tsx';
import { AgentButton } from './AgentButton.tsx';
import { HelpMenu } from './HelpMenu.tsx';
import { LanguageMenu } from './LanguageMenu.tsx';
import { TabStrip } from './TabStrip.tsx';
import { TaskCenter } from './TaskCenter.tsx';
import { TRIGGER_BTN } from './triggerButton.ts';
import { ZoomBadge } from './ZoomBadge.tsx';

/** Under the system's own buttons on macOS. */
const LEFT_INSET = isMac ? 76 : 8;

interface TitleBarProps {
  /**
   * The parent holds this state; the bar passes it on to the agent's button and reports presses
   * through onToggleAgent.
   */
  agentOpen: boolean;
  onToggleAgent: () => void;
  /**
   * Left out it counts as true; false removes the agent's button.
   */
  agentAvailable?: boolean;
}

/** The frameless window's upper edge: moves the window, holds its tabs and what concerns every page. */
export function TitleBar({ agentOpen, onToggleAgent, agentAvailable = true }: TitleBarProps) {
  const { t } = useTranslation('nav');
  // The strips share the width evenly, while the new browser tab goes to the group that has the
  // focus.
  const { groups, focusedGroupId, openTab } = usePanes();
  // The window controls are placed absolutely and take no room in the row, so the buttons keep a
  // right margin of CONTROLS_W. Their box is 39 px high in a bar of 40, which leaves the line at
  // the bottom visible. They share z-1 with the dimming layer and stay above it because they come
  // later, so the window can still be closed or minimised while a dialog is open.
  // useAnyModalOpen() is a hook called within the markup: it must remain the first operand, and
  // not move behind a condition.
  return (
    // The line below is a shadow, so that the active tab can stand on it.
    <header className="app-drag relative z-400 flex h-10 shrink-0 bg-shell shadow-[inset_0_-1px_rgb(var(--border))]">
      <div aria-hidden style={{ width: LEFT_INSET }} className="shrink-0" />
      <div className="flex min-w-0 flex-1 pt-1.5">
        {groups.map(group => (
          <TabStrip key={group.id} groupId={group.id} />
        ))}
      </div>
      <div className="app-no-drag flex shrink-0 items-center gap-1 pr-2 pl-1" style={{ marginRight: CONTROLS_W }}>
        <EngineLogsButton className={TRIGGER_BTN} />
        <TaskCenter triggerClassName={TRIGGER_BTN} />
        <LanguageMenu />
        <ThemeButton />
        <HelpMenu triggerClassName={TRIGGER_BTN} />
        <span aria-hidden className="mx-[3px] h-4 w-px bg-border" />
        <ZoomBadge />
        <button
          type="button"
          aria-label={t('newBrowserTab')}
          title={t('newBrowserTab')}
          className={TRIGGER_BTN}
          onClick={() => openTab(focusedGroupId, '/browser', { atEnd: true })}
        >
          <Globe aria-hidden className="size-4" />
        </button>
        {agentAvailable && <AgentButton open={agentOpen} onToggle={onToggleAgent} />}
      </div>
      {useAnyModalOpen() && (
        // Dimmed like the rest. It still moves the window, and a press on it doesn't close the dialog.
        <div
          aria-hidden
          className="app-drag pointer-events-auto absolute inset-0 z-1 bg-black/50 transition-opacity duration-150 starting:opacity-0"
          onPointerDown={event => event.stopPropagation()}
        />
      )}
      <div className="absolute top-0 right-0 z-1 h-[39px]">
        <WindowControls />
      </div>
    </header>
  );
}

function ThemeButton() {
  const { t } = useTranslation('nav');
  const { theme, setTheme } = useSettings();
  // Any other value counts as light. The icon shows the theme in use, not the one a press leads
  // to.
  const dark = theme === 'dark';
  // Needs its capital letter, as JSX takes a lowercase name for an HTML element.
  const Icon = dark ? Moon : Sun;
  return (
    <button
      type="button"
      aria-label={t('toggleTheme')}
      title={t('toggleTheme')}
      aria-pressed={dark}
      className={TRIGGER_BTN}
      onClick={() => setTheme(dark ? 'light' : 'dark')}
    >
      <Icon aria-hidden className="size-4" />
    </button>
  );
}
