/*
 * Drives the agent's settings through their buttons and fields against a host made of plain
 * objects. Each test sets up `host()`, adjusts its state, opens the page and then looks at two
 * things: what is on show and which calls reached the host. The host's `tell` plays the part of a
 * change event. The query client is the app's shared one, so it is emptied between tests.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import type { AgentDefaults, ConfiguredProvider, EngineInfo, ProviderTestResult } from '#bridge/agent.ts';
import { queryClient } from '#page/api/queryClient.ts';
import { ToastProvider } from '#page/components/useToast.tsx';
import { i18n } from '#page/config/i18n.ts';
import { AgentCapabilities } from './AgentCapabilities.tsx';

/**
 * The endpoint, region and single model come back in the expected save further down.
 */
const channel = {
  transport: 'openai' as const,
  label: 'API',
  canListModels: true,
  endpoints: { intl: 'https://a.test/v1' },
  models: [{ id: 'one', label: 'One' }],
};
const presets = [{ id: 'acme', name: 'Acme', logo: 'acme', channels: [channel] }];
const option = (id: string) => ({ id, label: id });
const fine: ProviderTestResult = { ok: true, message: '', msg: { code: 'allOk', params: { count: 1 } } };

/** Keeps what the page stores, as the host would. */
function host() {
  const setup = { installed: true, loggedIn: true, canInstall: true, canLogin: true };
  // Works from the start and is also the default source, so the page first shows it as in use.
  const claude: EngineInfo = {
    id: 'claude',
    label: 'Claude Code',
    logo: 'claude',
    available: true,
    setup,
    models: [{ id: '', label: 'Default' }, option('opus')],
    defaultModel: '',
  };
  // Tests change this object directly. The page learns of it when it reads again, as after `tell`.
  const state = {
    engines: [claude],
    defaults: { engine: 'claude', model: '', webSearch: true } as AgentDefaults,
    configured: [] as ConfiguredProvider[],
  };
  const listeners = new Set<() => void>();
  const tell = () => listeners.forEach(listener => listener());
  const agent = {
    onEnginesChanged: (listener: () => void) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    engines: {
      // A copy, so that a test can change an engine without altering what the page already holds.
      list: async () => structuredClone(state.engines),
      getEnabled: async () => true,
      getDefaults: async () => ({ ...state.defaults }),
      setDefaults: vi.fn(async (defaults: AgentDefaults) => {
        // Stores first and tells afterwards, so that listeners who read at once get the new
        // defaults.
        state.defaults = defaults;
        tell();
      }),
      getClaudeCustomModels: vi.fn(async () => [option('opus')]),
      setClaudeCustomModels: vi.fn(async () => {}),
    },
    providers: {
      list: async () => ({ presets, configured: state.configured }),
      test: vi.fn<() => Promise<ProviderTestResult>>(async () => fine),
      models: vi.fn(async () => ({ ...fine, models: ['two', 'three'] })),
      save: vi.fn(async () => 'new'),
      remove: vi.fn(async () => {}),
    },
    mcp: { list: async () => [], save: vi.fn(async () => {}) },
  };
  // Must happen before the page is rendered, as it reaches the host through the window.
  Object.assign(window, { qan: { agent } });
  return { state, agent, tell };
}

beforeEach(async () => {
  // Without this, one test would start with the answers that another has left in the cache.
  queryClient.clear();
  await i18n.changeLanguage('en');
});

async function open() {
  render(
    <QueryClientProvider client={queryClient}>
      <ToastProvider>
        <AgentCapabilities />
      </ToastProvider>
    </QueryClientProvider>,
  );
  // The name appears once the engines have been read, so a test can go on from here with a filled
  // page.
  await screen.findByText('Claude Code');
}
test('sources that could not be read are no empty list', async () => {
  const { agent } = host();
  const { list } = agent.engines;
  agent.engines.list = async () => {
    throw new Error('The host is busy');
  };
  // Not awaited yet: it waits for the source's name, which can't appear while reading fails.
  const opened = open();
  expect((await screen.findByRole('alert')).textContent).toContain('The host is busy');
  expect(screen.queryByText('No model provider added yet')).toBeNull();
  // The host works again before the user retries, and only then can the opening above come to its
  // end.
  agent.engines.list = list;
  await press('Retry');
  await opened;
});

/**
 * Waits for the button, as many of them come after an answer of the host. The test above can use
 * it too: its body runs after the whole module has been evaluated.
 */
const press = async (name: string | RegExp) => fireEvent.click(await screen.findByRole('button', { name }));
/**
 * Replaces the whole value at once, and expects the field to be there already.
 */
const type = (label: string, value: string) => fireEvent.change(screen.getByLabelText(label), { target: { value } });
/**
 * Limits queries to one table row, since several rows can hold a button of the same name.
 */
const rowOf = (name: string) => within(screen.getByText(name).closest('tr')!);
/**
 * Goes by the keyboard: Enter opens the list of models, and Enter on the option takes it.
 */
const choose = async (row: ReturnType<typeof rowOf>, model: string) => {
  fireEvent.keyDown(row.getByRole('combobox'), { key: 'Enter' });
  fireEvent.keyDown(await screen.findByRole('option', { name: model }), { key: 'Enter' });
};

test('a chosen model counts once it is confirmed, and web search stays as another view has set it meanwhile', async () => {
  const { state, agent } = host();
  await open();
  const row = rowOf('Claude Code');
  expect(await row.findByText('In use')).toBeTruthy();
  await choose(row, 'opus');
  // The choice is still a draft in the row and hasn't reached the host.
  expect(agent.engines.setDefaults).not.toHaveBeenCalled();
  // Changed without `tell`, so the page doesn't hear of it. Confirming must therefore take web
  // search from the host's present defaults; the page's older copy would turn it on again.
  state.defaults.webSearch = false;
  fireEvent.click(row.getByRole('button', { name: 'Confirm use' }));
  expect(await row.findByText('In use')).toBeTruthy();
  expect(state.defaults).toEqual({ engine: 'claude', model: 'opus', webSearch: false });
});

/**
 * Adds a source to both lists under the same id: one entry as an engine that can answer, one as
 * the stored provider behind it. Call it before the page opens, which reads both.
 */
function addTeam({ engines, configured }: ReturnType<typeof host>['state']) {
  engines.push({ id: 'x', label: 'Team', logo: '', available: true, models: [option('m')], defaultModel: 'm' });
  configured.push({
    id: 'x',
    presetId: 'acme',
    name: 'Team',
    channel: 'openai',
    region: 'intl',
    models: ['m'],
    extra: {},
    hasKey: true,
  });
}

test.each([
  { case: 'while another could answer it says why not', available: true },
  { case: 'the only one goes, and its key with it', available: false },
])('the source in use is deleted: $case', async ({ available }) => {
  const { state, agent } = host();
  addTeam(state);
  state.defaults = { ...state.defaults, engine: 'x', model: 'm' };
  // Decides whether Claude could take over once the team's source is gone.
  state.engines[0]!.available = available;
  await open();
  await press('Edit Team');
  await press('Delete');
  // With Claude available the deletion is held back, so remove is called 0 times and one hint asks
  // for a switch. Without it nothing else could answer, so remove is called once and no hint
  // shows.
  expect(agent.providers.remove).toHaveBeenCalledTimes(available ? 0 : 1);
  expect(screen.queryAllByTitle(/^Switch to another model/)).toHaveLength(available ? 1 : 0);
});

test('a source that is signed out is not in use, and a failed choice says so in its row', async () => {
  const { state, agent, tell } = host();
  addTeam(state);
  await open();
  // Only the next call fails; the host's defaults therefore go on naming Claude.
  agent.engines.setDefaults.mockRejectedValueOnce(new Error('Disk full'));
  fireEvent.click(rowOf('Team').getByRole('button', { name: 'Use' }));
  expect((await rowOf('Team').findByRole('alert')).textContent).toBe('Disk full');
  // The page doesn't see this yet, as it holds a copy of the engines.
  state.engines[0]!.available = false;
  state.engines[0]!.setup!.loggedIn = false;
  // Runs the listeners within act, because the update comes from outside any event of the page.
  act(tell);
  expect(await screen.findByText('Sign-in required')).toBeTruthy();
  // Claude is still the stored default, yet being the default isn't enough while it is signed out.
  expect(screen.queryByText('In use')).toBeNull();
});

test('the Claude model in use stays in the list of added ones', async () => {
  const { state, agent } = host();
  state.defaults.model = 'opus';
  await open();
  await press('Edit Claude Code');
  // The field is filled once the host has given the added models, so typing earlier could be
  // overwritten.
  await waitFor(() => expect(screen.getByLabelText<HTMLInputElement>('Model ID').value).toBe('opus'));
  // A blank id amounts to removing the model, which is refused because it is the one in use.
  type('Model ID', ' ');
  await press('Save');
  expect((await screen.findByRole('alert')).textContent).toContain('Switch to another model');
  type('Model ID', ' opus ');
  // Another window has added one meanwhile.
  agent.engines.getClaudeCustomModels.mockResolvedValue([option('opus'), option('elsewhere')]);
  await press('Save');
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  // The form held just opus, so the second model shows that the stored list is read again on
  // saving and merged, not replaced by the form's.
  expect(agent.engines.setClaudeCustomModels).toHaveBeenCalledExactlyOnceWith([option('opus'), option('elsewhere')]);
});

/**
 * Leaves the dialog open with a key typed in. The spaces around it are there on purpose: the field
 * keeps them, while the saved key is 'k'.
 */
async function addAcme() {
  await press('Add a model provider');
  await press(/^Acme/);
  type('API key', ' k ');
}

test('a provider is tested before it is stored; the user may store one of which a model fails', async () => {
  const { agent } = host();
  // The code and detail of the host are expected on the page as a readable sentence with the
  // model's name before it.
  const items = [{ model: 'two', msg: { code: 'http404', params: { detail: 'no such model' } } }];
  agent.providers.test.mockResolvedValueOnce({ ok: false, message: '', msg: { code: 'someFailed', items } });
  await open();
  await addAcme();
  // Fetches two and three from the host; one comes with the preset. Pressing two adds it, which
  // gives the models one and two in the save below.
  await press('Refresh list');
  await press('two');
  await press('Add');
  expect((await screen.findByRole('alert')).textContent).toContain(
    'two — Wrong Base URL or model id (404): no such model',
  );
  expect(agent.providers.save).not.toHaveBeenCalled();
  await press('Save anyway');
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  // Saving anyway goes straight to the store and doesn't run the test a second time.
  expect(agent.providers.test).toHaveBeenCalledTimes(1);
  expect(agent.providers.save).toHaveBeenCalledExactlyOnceWith({
    presetId: 'acme',
    name: 'Acme',
    channel: 'openai',
    region: 'intl',
    apiKey: 'k',
    baseUrl: 'https://a.test/v1',
    extra: {},
    models: ['one', 'two'],
  });
});

test.each([
  { case: 'the first source that works', available: false, used: 'new' },
  { case: 'another beside one that works', available: true, used: 'claude' },
])('$case: new conversations take $used', async ({ available, used }) => {
  const { state, agent } = host();
  // With Claude unavailable the added source is the first that works, and the defaults move to
  // 'new', the id that save returns. With Claude available they stay as they were.
  state.engines[0]!.available = available;
  await open();
  await press('Add a model provider');
  await press(/Acme/);
  type('API key', 'sk-1');
  await press('Add');
  await waitFor(() => expect(agent.providers.save).toHaveBeenCalled());
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  // Waited for on its own, because the defaults are set in a step after the save.
  await waitFor(() => expect(state.defaults.engine).toBe(used));
});

test('a dialog that was left stores nothing, and its late answers reach no other', async () => {
  const { agent } = host();
  // Both answers are held back, so that the test decides when they come. Within this body the name
  // hides the `test` of vitest.
  const test = Promise.withResolvers<ProviderTestResult>();
  const models = Promise.withResolvers<ProviderTestResult & { models: string[] }>();
  agent.providers.test.mockReturnValueOnce(test.promise);
  agent.providers.models.mockReturnValueOnce(models.promise);
  await open();
  await addAcme();
  // The provider's test is now under way, and the dialog is closed before it answers.
  await press('Add');
  await press('Cancel');
  await addAcme();
  // The same for the list of models, in a second dialog.
  await press('Refresh list');
  await press('Cancel');
  await addAcme();
  // Both answers arrive while a third dialog is open, the one they could wrongly land in.
  await act(async () => {
    test.resolve(fine);
    models.resolve({ ...fine, models: ['late'] });
  });
  // The test was passed, but the dialog that asked for it is gone, so its save must not follow.
  expect(agent.providers.save).not.toHaveBeenCalled();
  expect(screen.getByLabelText<HTMLInputElement>('API key').value).toBe(' k ');
  // Opens the choice of models, where a late list would show up.
  await press('Add model');
  expect(screen.queryByText('late')).toBeNull();
});

test('a tool server that could not be stored is still in its form', async () => {
  const { agent } = host();
  // Fails just the first save that reaches the host.
  agent.mcp.save.mockRejectedValueOnce(new Error('Disk full'));
  await open();
  await press('MCP connections');
  await press('Add MCP');
  type('Name', 'aws');
  await press('Save');
  // A name without a command is stopped in the form, before the host is asked.
  expect(agent.mcp.save).not.toHaveBeenCalled();
  type('Command', 'npx');
  await press('Save');
  expect(await screen.findByText('Disk full')).toBeTruthy();
  // Nothing is typed again: the form still holds name and command, and this time the host accepts
  // them.
  await press('Save');
  // The editor has closed and the list is back. It is empty because this host's list stays so
  // whatever is saved.
  expect(await screen.findByText('No custom data source yet')).toBeTruthy();
  // One failed and one successful save; the incomplete form isn't among them.
  expect(agent.mcp.save).toHaveBeenCalledTimes(2);
});
