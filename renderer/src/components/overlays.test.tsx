/*
 * Drives the overlays with pointer, click, key and focus events, and checks what closes, what is
 * answered and where the focus lands. The clock is faked throughout, so whatever waits for a timer
 * moves on only when a test advances it: press ends with settle for that reason, while a press of
 * Escape is followed by a settle of its own. Small pages written in the tests hold the state and
 * hand out what useConfirm and useToast return.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { i18n } from '../config/i18n.ts';
import { Dialog, DialogContent, DialogTitle } from './Dialog.tsx';
import { useAnyModalOpen } from './modalRegistry.ts';
import { Popover, PopoverContent, PopoverTrigger } from './Popover.tsx';
import { Sheet, SheetContent, SheetTitle } from './Sheet.tsx';
import { type Confirm, ConfirmProvider, useConfirm } from './useConfirm.tsx';
import { WithTooltip } from './WithTooltip.tsx';
import { type Toasts, ToastProvider, useToast } from './useToast.tsx';

beforeAll(async () => {
  await i18n.changeLanguage('en');
});
beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * Runs the timers due within 20 ms and lets promises finish between them; act applies the React
 * updates that follow.
 */
const settle = () => act(() => vi.advanceTimersByTimeAsync(20));

/**
 * A click from fireEvent brings no pointer events, yet useOutsideGuard listens for pointerdown, so
 * all three are sent in the order of a real press. The focus doesn't move by itself: tests that
 * depend on it call focus() first.
 */
async function press(target: Element) {
  fireEvent.pointerDown(target, { button: 0 });
  fireEvent.pointerUp(target, { button: 0 });
  fireEvent.click(target);
  await settle();
}

test('a panel without a name of its own is called after what opens it', async () => {
  render(
    <Popover>
      <PopoverTrigger>Filter</PopoverTrigger>
      <PopoverContent>Nothing to filter</PopoverContent>
    </Popover>,
  );
  await press(screen.getByRole('button'));
  expect(screen.getByRole('dialog', { name: 'Filter' }).textContent).toBe('Nothing to filter');
});

describe('a press outside', () => {
  /** Something that floats beside the panel, as the primitives draw it. */
  function floating(attributes: Record<string, string>) {
    const element = document.createElement('div');
    for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
    document.body.append(element);
    return element;
  }
  // OPEN_LAYERS counts a list or menu only with data-state open; a popover counts by its attribute
  // alone.
  const openList = { role: 'listbox', 'data-state': 'open' };
  const openMenu = { role: 'menu', 'data-state': 'open' };
  const popover = { 'data-popover-content': '' };

  // A press on the page closes the panel only when nothing floats beside it. With a list, menu or
  // popover there the panel stays, whether the press lands on that layer or not.
  test.each([
    { panel: 'dialog', beside: null, pressed: 'page', stays: false },
    { panel: 'dialog', beside: openList, pressed: 'page', stays: true },
    { panel: 'dialog', beside: popover, pressed: 'beside', stays: true },
    { panel: 'dialog', beside: openMenu, pressed: 'page', stays: true },
    { panel: 'dialog', beside: popover, pressed: 'page', stays: true },
    { panel: 'sheet', beside: null, pressed: 'page', stays: false },
    { panel: 'sheet', beside: openMenu, pressed: 'beside', stays: true },
    { panel: 'sheet', beside: popover, pressed: 'page', stays: true },
  ])('$panel with $beside, pressed on the $pressed: stays open = $stays', async ({ panel, beside, pressed, stays }) => {
    // `open` stays true whatever happens, so a wish to close shows only as a call of this.
    const changed = vi.fn();
    render(
      panel === 'dialog' ? (
        <Dialog open onOpenChange={changed}>
          <DialogContent>
            <DialogTitle>Budget</DialogTitle>
          </DialogContent>
        </Dialog>
      ) : (
        <Sheet open onOpenChange={changed}>
          <SheetContent>
            <SheetTitle>Budget</SheetTitle>
          </SheetContent>
        </Sheet>
      ),
    );
    await settle();
    const element = beside && floating(beside);
    await press(pressed === 'beside' ? element! : document.body);
    // React doesn't own this element. Left on the page, it would count as an open layer in the
    // cases that follow; taken out before the check, it goes even if the check fails.
    element?.remove();
    expect(changed).toHaveBeenCalledTimes(stays ? 0 : 1);
  });
});

test('the page knows of open dialogs, not of sheets, and gets the focus back', async () => {
  function Page() {
    // One value for both panels: going from dialog to sheet closes the one and opens the other in
    // the same update.
    const [open, setOpen] = useState('');
    const close = () => setOpen('');
    return (
      <>
        <button onClick={() => setOpen('dialog')}>Open</button>
        <output>{String(useAnyModalOpen())}</output>
        <Sheet open={open === 'sheet'} onOpenChange={close}>
          <SheetContent>
            <SheetTitle>Sheet</SheetTitle>
          </SheetContent>
        </Sheet>
        <Dialog open={open === 'dialog'} onOpenChange={close}>
          <DialogContent>
            <DialogTitle>Dialog</DialogTitle>
            <button onClick={() => setOpen('sheet')}>To the sheet</button>
          </DialogContent>
        </Dialog>
      </>
    );
  }
  const { container } = render(<Page />);
  const answer = () => container.querySelector('output')!.textContent;
  const opener = screen.getByText('Open');
  // useReturnFocus reads document.activeElement, which press leaves alone.
  opener.focus();
  await press(opener);
  expect(answer()).toBe('true');
  fireEvent.keyDown(document.activeElement!, { key: 'Escape' });
  await settle();
  expect(answer()).toBe('false');
  expect(document.activeElement).toBe(opener);

  await press(opener);
  await press(screen.getByText('To the sheet'));
  // A sheet is open now, yet useAnyModalOpen says false: the dialog no longer counts and the sheet
  // doesn't either.
  expect(answer()).toBe('false');
});

test('a dialog whose opener has gone meanwhile leaves the focus on the same button of the row in its place', async () => {
  function List() {
    const [names, setNames] = useState(['one', 'two', 'three']);
    const [asked, setAsked] = useState('');
    return (
      <main>
        <ul>
          {names.map(name => (
            <li key={name}>
              <button type="button">Open {name}</button>
              <button type="button" onClick={() => setAsked(name)}>
                Delete {name}
              </button>
            </li>
          ))}
        </ul>
        <Dialog open={asked !== ''} onOpenChange={() => setAsked('')}>
          <DialogContent>
            <DialogTitle>Delete?</DialogTitle>
            <button type="button" onClick={() => setNames(names.filter(name => name !== asked))}>
              Yes
            </button>
          </DialogContent>
        </Dialog>
      </main>
    );
  }
  render(<List />);
  const opener = screen.getByRole('button', { name: 'Delete two' });
  opener.focus();
  await press(opener);
  // Takes the row out but leaves `asked` as it is, so the dialog stays open while its opener is
  // already gone.
  await press(screen.getByText('Yes'));
  await press(screen.getByRole('button', { name: 'Close' }));
  // Row three has moved up to the place of row two, and the second button of the row is the one
  // that was pressed.
  expect(document.activeElement?.textContent).toBe('Delete three');
});

test.each(['confirmation', 'dialog with a field'])('the focus returns after a %s that takes it itself', async panel => {
  function Page() {
    const confirm = useConfirm();
    const [open, setOpen] = useState(false);
    return (
      <>
        <button onClick={() => (panel === 'confirmation' ? void confirm({ title: 'Delete?' }) : setOpen(true))}>
          Open
        </button>
        <Dialog open={open} onOpenChange={setOpen}>
          <DialogContent>
            <DialogTitle>Paste</DialogTitle>
            {/* oxlint-disable-next-line jsx-a11y/no-autofocus -- what is tested */}
            <input autoFocus />
          </DialogContent>
        </Dialog>
      </>
    );
  }
  render(
    <ConfirmProvider>
      <Page />
    </ConfirmProvider>,
  );
  const opener = screen.getByText('Open');
  opener.focus();
  await press(opener);
  expect(document.activeElement!.closest('[role="dialog"]')).not.toBeNull();
  fireEvent.keyDown(document.activeElement!, { key: 'Escape' });
  await settle();
  expect(document.activeElement).toBe(opener);
});

describe('confirmation', () => {
  // Makes its requests one right after another and returns the array that later answers are still
  // pushed into, so a test can press a button and look at the same array again.
  async function ask(...titles: string[]) {
    let confirm!: Confirm;
    function Page() {
      confirm = useConfirm();
      return null;
    }
    render(
      <ConfirmProvider>
        <Page />
      </ConfirmProvider>,
    );
    const answers: boolean[] = [];
    act(() => {
      for (const title of titles) void confirm({ title }).then(answer => answers.push(answer));
    });
    await settle();
    return answers;
  }

  test('a newer request answers the one still shown with false', async () => {
    const answers = await ask('First?', 'Second?');
    expect(answers).toEqual([false]);
    expect(screen.queryByText('First?')).toBeNull();
    expect(document.activeElement!.textContent).toBe('Confirm');
    await press(document.activeElement!);
    expect(answers).toEqual([false, true]);
    expect(screen.queryByText('Second?')).toBeNull();
  });

  test.each(['Cancel', 'Close', 'Escape'])('%s answers false', async way => {
    const answers = await ask('Delete?');
    if (way === 'Escape') fireEvent.keyDown(document.activeElement!, { key: 'Escape' });
    else await press(screen.getByRole('button', { name: way }));
    // press has settled already, but Escape has not, and the answer arrives through a promise.
    await settle();
    expect(answers).toEqual([false]);
  });
});

test('each toast goes after its own time, or when it is closed', async () => {
  let toast!: Toasts;
  function Page() {
    toast = useToast();
    return null;
  }
  render(
    <ToastProvider>
      <Page />
    </ToastProvider>,
  );
  const start = Date.now();
  const shown = () => screen.queryAllByRole('status').map(card => card.textContent);
  act(() => {
    // An empty text shows no toast: four cards appear for five calls.
    toast.success('');
    toast.error('A');
    toast.success('B');
    toast.info('C', 6000);
    toast.info('D');
  });
  expect(shown()).toEqual(['A', 'B', 'C', 'D']);
  // The fourth card is D; closed by hand, it goes at once while the others stay.
  fireEvent.click(screen.getAllByRole('button', { name: 'Close' })[3]!);
  expect(shown()).toEqual(['A', 'B', 'C']);
  // Success B lasts 3200 ms, error A 5200 and C the 6000 it was given. The fake clock moves
  // Date.now too, so the steps are 3199, 1, 2000 and 800 ms.
  for (const [until, left] of [
    [3199, 'ABC'],
    [3200, 'AC'],
    [5200, 'C'],
    [6000, ''],
  ] as const) {
    act(() => void vi.advanceTimersByTime(until - (Date.now() - start)));
    expect(shown().join('')).toBe(left);
  }
});

test('one Escape closes the dialog and the tooltip that lies over it', async () => {
  // `open` stays true, so the tooltip must go because of the key and not because the dialog is
  // unmounted with it.
  const changed = vi.fn();
  render(
    <Dialog open onOpenChange={changed}>
      <DialogContent>
        <DialogTitle>Budget</DialogTitle>
        <WithTooltip tip="Reads it again" delay={0}>
          <button>Refresh</button>
        </WithTooltip>
      </DialogContent>
    </Dialog>,
  );
  await settle();
  const button = screen.getByText('Refresh');
  fireEvent.focus(button);
  await settle();
  expect(screen.getByRole('tooltip')).toBeDefined();
  fireEvent.keyDown(button, { key: 'Escape' });
  await settle();
  expect(screen.queryByRole('tooltip')).toBeNull();
  expect(changed).toHaveBeenCalledExactlyOnceWith(false);
});
