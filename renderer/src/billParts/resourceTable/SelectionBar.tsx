import { type ReactNode, use, useState } from 'react';
import { ToastHeightContext } from '#page/components/useToast.tsx';

/** What can be done with the chosen rows. It stays at the lower edge of what scrolls, of which it is the last part. */
export function SelectionBar({ children }: { children: ReactNode }) {
  const toasts = use(ToastHeightContext);
  // It rises above the toasts and stays there: when they go, it mustn't move away under the pointer.
  const [rise, setRise] = useState(toasts);
  if (toasts > rise) setRise(toasts);
  return (
    <div
      className="pointer-events-none sticky -bottom-3 z-10 mt-auto -mb-3 flex shrink-0 justify-center bg-linear-to-t from-background from-40% pt-5 *:pointer-events-auto"
      style={{ paddingBottom: Math.max(12, rise) }}
    >
      {children}
    </div>
  );
}
