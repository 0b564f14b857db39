import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { cn } from './classNames.ts';
import { useHostState } from './useHostState.ts';

export const isMac = typeof window !== 'undefined' && window.qan?.platform === 'darwin';

/** What the window buttons take of the title bar; macOS draws its own on the left. */
export const CONTROLS_W = isMac ? 0 : 132;

interface ControlButtonProps {
  /** Accessible name and tooltip. */
  label: string;
  danger?: boolean;
  onClick: () => void;
  children: ReactNode;
}

export function ControlButton({ label, danger = false, onClick, children }: ControlButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      onClick={onClick}
      className={cn(
        'app-no-drag grid h-full w-11 place-items-center text-muted-on-shell transition-colors duration-120',
        'focus-visible:-outline-offset-2',
        danger ? 'hover:bg-red-600 hover:text-white' : 'hover:bg-accent hover:text-foreground',
      )}
    >
      <svg aria-hidden width="10" height="10" viewBox="0 0 10 10" fill="none" stroke="currentColor">
        {children}
      </svg>
    </button>
  );
}

/** The frameless window's own buttons, as high as what holds them. */
export function WindowControls() {
  return isMac ? null : <OwnControls />;
}

function OwnControls() {
  const { t } = useTranslation('common');
  const maximized = useHostState(window.qan.win.isMaximized, window.qan.win.onMaximizedChanged);
  return (
    // They work while a dialog is open, and pressing them doesn't close it.
    <div className="pointer-events-auto flex h-full" onPointerDown={event => event.stopPropagation()}>
      <ControlButton label={t('window.minimize')} onClick={() => window.qan.win.minimize()}>
        <path d="M0 5.5h10" />
      </ControlButton>
      <ControlButton
        label={t(maximized ? 'window.restore' : 'window.maximize')}
        onClick={() => window.qan.win.toggleMaximize()}
      >
        {maximized ? <path d="M.5 2.5h7v7h-7zM2.5 2.5v-2h7v7h-2" /> : <path d="M.5.5h9v9h-9z" />}
      </ControlButton>
      <ControlButton danger label={t('window.close')} onClick={() => window.qan.win.close()}>
        <path d="m.5.5 9 9m0-9-9 9" />
      </ControlButton>
    </div>
  );
}
