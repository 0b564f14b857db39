import { useEffect, useEffectEvent } from 'react';
import { useNavigate } from 'react-router';
import { isDialogOpen } from '#page/components/isDialogOpen.ts';
import { isMac } from '#page/components/WindowControls.tsx';
import { usePanes } from './context/PanesContext.tsx';

/** Of a mouse, on its side. */
const BACK_BUTTON = 3;

/** Alt and the left arrow, Command and "[" on a Mac, and the mouse's back button go one step back in the pane. */
export function BackGestures({ groupId }: { groupId: string }): null {
  const navigate = useNavigate();
  const { focusedGroupId } = usePanes();
  const goBack = useEffectEvent((event: Event) => {
    if (focusedGroupId !== groupId) return;
    // Otherwise the browser would leave the page as a whole.
    event.preventDefault();
    // What was typed into a dialog would be gone.
    if (!isDialogOpen()) void navigate(-1);
  });
  useEffect(() => {
    const key = (event: KeyboardEvent) => {
      const { altKey, metaKey, ctrlKey, shiftKey } = event;
      if (ctrlKey || shiftKey) return;
      if (isMac ? metaKey && !altKey && event.key === '[' : altKey && !metaKey && event.key === 'ArrowLeft')
        goBack(event);
    };
    const button = (event: MouseEvent) => {
      if (event.button === BACK_BUTTON) goBack(event);
    };
    window.addEventListener('keydown', key);
    window.addEventListener('mouseup', button);
    return () => {
      window.removeEventListener('keydown', key);
      window.removeEventListener('mouseup', button);
    };
  }, []);
  return null;
}
