/*
 * Presses keys on the window and reads the zoom back from the badge. The keybindings and the badge
 * share the state of one PanesProvider, so a step taken by the first shows in the second. The fake
 * bridge answers with no workspaces and no sessions.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { fakeBridge } from '#page/dev/fakeBridge.ts';
import { ContentZoomKeybindings } from './ContentZoomKeybindings.tsx';
import { PanesProvider } from './context/PanesContext.tsx';
import { WorkspaceProvider } from './context/WorkspaceContext.tsx';
import { ZoomBadge } from './titlebar/ZoomBadge.tsx';

test('the zoom keys work on every keyboard, also where “+” and “0” need Shift', async () => {
  window.qan = fakeBridge({ 'workspace.list': [], 'workspace.sessions': [] }).qan;
  await act(async () => {
    render(
      <WorkspaceProvider>
        <PanesProvider>
          <ContentZoomKeybindings />
          <ZoomBadge />
        </PanesProvider>
      </WorkspaceProvider>,
    );
  });
  // Undefined when no button is there at all, which is how the end of the test tells that the
  // badge is gone.
  const zoom = () => screen.queryByRole('button')?.textContent;
  fireEvent.keyDown(window, { key: '+', ctrlKey: true, shiftKey: true });
  fireEvent.keyDown(window, { key: '=', ctrlKey: true });
  expect(zoom()).toMatch(/^125/);
  // What Shift makes of the key is another character.
  fireEvent.keyDown(window, { key: '_', ctrlKey: true, shiftKey: true });
  // AltGr arrives as Control with Alt on some systems, so this press must leave the zoom alone.
  fireEvent.keyDown(window, { key: '+', ctrlKey: true, altKey: true });
  expect(zoom()).toMatch(/^125/);
  fireEvent.keyDown(window, { key: '0', ctrlKey: true, shiftKey: true });
  expect(zoom()).toBeUndefined();
});
