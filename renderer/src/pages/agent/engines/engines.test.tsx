/*
 * Drives the model picker and the sign-in dialog by keys, clicks and typed text, and checks what
 * they show and report. The picker tests build engines of a chosen size, open the menu through
 * pick and read its entries back through names. The dialog test puts its own host functions on
 * window.qan and records the order in which the callbacks come.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import type { EngineInfo } from '#bridge/agent.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { i18n } from '#page/config/i18n.ts';
import { ModelPicker } from './ModelPicker.tsx';
import { ReloginDialog } from './ReloginDialog.tsx';

// The tests find buttons by their English names, so the language must be set before anything is
// rendered.
beforeEach(() => i18n.changeLanguage('en'));

/**
 * Id and label differ from the second model on: engine('b', 6) has the id b-3 with the label b3,
 * which lets a test tell which of them a search has matched.
 */
const engine = (id: string, models: number): EngineInfo => ({
  id,
  label: `Engine ${id}`,
  logo: '',
  available: true,
  models: Array.from({ length: models }, (_none, place) => ({
    id: place ? `${id}-${place}` : '',
    label: `${id}${place}`,
  })),
  defaultModel: '',
});

/**
 * Renders the picker and opens its menu. An engineLocked in chosen wins over the false, as it is
 * spread later. A test that calls this twice has to unmount first, or two pickers would be on the
 * page.
 */
function pick(engines: EngineInfo[], chosen: { engine: string; model: string; engineLocked?: boolean }) {
  const onChange = vi.fn();
  const { unmount } = render(<ModelPicker engines={engines} engineLocked={false} onChange={onChange} {...chosen} />);
  const trigger = screen.getByRole('button', { name: 'Choose engine / model' });
  fireEvent.keyDown(trigger, { key: 'Enter' });
  return { onChange, trigger, unmount };
}
const names = () => screen.getAllByRole('menuitemradio').map(item => item.textContent);

test('a long list can be searched by engine and by model', () => {
  const { unmount } = pick([engine('a', 5), engine('b', 5)], { engine: 'a', model: '' });
  // Two lists of five models have no search field; one model more, below, brings it.
  expect(screen.queryByRole('textbox')).toBeNull();
  unmount();
  const { onChange } = pick([engine('a', 5), engine('b', 6)], { engine: 'a', model: '' });
  const search = screen.getByRole('textbox');
  // Capitals and outer spaces don't count, and the engine's label matches all six of its models.
  fireEvent.change(search, { target: { value: ' ENGINE B ' } });
  expect(names()).toHaveLength(6);
  // Only the id has the dash, so this is found by id and not by label.
  fireEvent.change(search, { target: { value: 'b-3' } });
  expect(names()).toEqual(['b3']);
  fireEvent.change(search, { target: { value: 'engine b' } });
  // The search leaves engine b alone, so just one entry is named "Default" and the lookup by name
  // is clear.
  fireEvent.click(screen.getByRole('menuitemradio', { name: 'Default' }));
  expect(onChange).toHaveBeenCalledExactlyOnceWith('b', '');
});

test('Enter takes the first match that can be chosen', () => {
  const engines = [{ ...engine('a', 9), available: false }, engine('b', 9)];
  const { onChange } = pick(engines, { engine: 'b', model: '' });
  const search = screen.getByRole('textbox');
  // Without a search text Enter chooses nothing, although models of b could be chosen.
  fireEvent.keyDown(search, { key: 'Enter' });
  expect(onChange).not.toHaveBeenCalled();
  fireEvent.change(search, { target: { value: '4' } });
  // Models of an engine that isn't available are still listed; Enter passes over a4 and takes b4.
  expect(names()).toEqual(['a4', 'b4']);
  fireEvent.keyDown(search, { key: 'Enter' });
  expect(onChange).toHaveBeenCalledExactlyOnceWith('b', 'b-4');
});

test('a conversation stays with its engine; one that is gone is still named, once all others are known', () => {
  const { trigger, unmount } = pick([engine('a', 2), engine('b', 2)], {
    engine: 'a',
    model: 'gone',
    engineLocked: true,
  });
  // A model that the engine doesn't offer gives way to the default in the text.
  expect(trigger.textContent).toBe('Engine a · Default');
  // Two models of a come first, then two of b: only the locked engine's own can be chosen.
  const disabled = screen.getAllByRole('menuitemradio').map(item => item.hasAttribute('data-disabled'));
  expect(disabled).toEqual([false, false, true, true]);
  unmount();
  const unknown = pick([], { engine: 'old', model: '' });
  // With no engines known, "old" can't be called gone yet, so the text stays empty. Once the list
  // holds one, it is named as unavailable.
  expect(unknown.trigger.textContent).toBe('');
  unknown.unmount();
  expect(pick([engine('a', 1)], { engine: 'old', model: '' }).trigger.textContent).toBe('old (unavailable)');
});

test('a new sign-in ends the dialog; a check that fails leaves it open', async () => {
  // The rejection is used up by the first check; later ones run the function and find the user
  // signed in.
  const recheck = vi.fn(async () => ({ loggedIn: true })).mockRejectedValueOnce(new Error('gone'));
  const engines = { loginCommand: async () => ({ command: 'codex login' }), recheck };
  // Must be there before the render, during which the dialog reads its host functions from window.
  Object.assign(window, { qan: { agent: { engines } } });
  const ended: string[] = [];
  render(
    <QueryClientProvider client={queryClient}>
      <ReloginDialog engine="codex" onDone={() => ended.push('done')} onClose={() => ended.push('close')} />
    </QueryClientProvider>,
  );
  expect(await screen.findByText('codex login')).toBeTruthy();
  fireEvent.click(screen.getByRole('button', { name: 'Check again' }));
  expect(await screen.findByText(/Still signed out/)).toBeTruthy();
  fireEvent.click(screen.getByRole('button', { name: 'Check again' }));
  // The dialog stays for 700 ms after the good news, so the wait needs room beyond that. The list
  // shows both the order and that each callback came once.
  await waitFor(() => expect(ended).toEqual(['done', 'close']), { timeout: 5000 });
});
