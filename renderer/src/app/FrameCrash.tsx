import { useLayoutEffect } from 'react';
import { StatePanel } from '#page/components/StatePanel.tsx';
import { WindowControls } from '#page/components/WindowControls.tsx';

/** Stands in the place of the whole frame when it has failed itself: without it the window had not even its buttons. */
export function FrameCrash() {
  useLayoutEffect(() => document.getElementById('outline')?.remove(), []);
  return (
    <div className="flex h-full flex-col">
      <div className="app-drag flex h-10 shrink-0 justify-end">
        <WindowControls />
      </div>
      <div className="m-auto w-full max-w-xl p-4">
        {/* The usual words speak of menus that still work. */}
        <StatePanel kind="crash" variant="page" description="" onRetry={() => window.location.reload()} />
      </div>
    </div>
  );
}
