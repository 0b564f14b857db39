import { type ReactNode, useEffect } from 'react';
import { createPortal } from 'react-dom';
import { cn } from '#page/components/classNames.ts';
import { ModalPresence } from '#page/components/modalRegistry.ts';
import { WindowControls } from '#page/components/WindowControls.tsx';

interface WindowScreenProps {
  /** What may be over in a moment doesn't flash up: until then the frame stays in sight. */
  patient?: boolean;
  children: ReactNode;
}

/** Stands in the place of the whole window, title bar included, while there is nothing to work with. Dialogs open above it. */
export function WindowScreen({ patient = false, children }: WindowScreenProps) {
  useEffect(() => {
    const frame = document.getElementById('root');
    if (!frame) return undefined;
    frame.inert = true;
    return () => {
      frame.inert = false;
    };
  }, []);
  const appears = cn('transition-opacity duration-150 starting:opacity-0', patient && 'delay-200');
  return createPortal(
    <>
      <ModalPresence />
      <div className={cn('fixed inset-0 z-240 overflow-y-auto bg-background pt-10', appears)}>
        {/* Centred, but never cut off at the top. */}
        <div className="flex min-h-full flex-col items-center px-6 pt-4 pb-14">
          <div className="my-auto flex w-full flex-col items-center">{children}</div>
        </div>
      </div>
      <div className={cn('app-drag fixed inset-x-0 top-0 z-401 flex h-10 justify-end bg-background', appears)}>
        <WindowControls />
      </div>
    </>,
    document.body,
  );
}
