// Draws the page with an invented host: /preview.html?theme=light&lang=en&path=/sync&workspace=remote
// `tabs` lists several paths; `workspace=none` starts on the launcher; `sidebar=collapsed` folds the sidebar.
import type { Workspace } from '#bridge/workspace.ts';
import type { StoredSettings, TabMeta } from '../config/settingsStorage.ts';
import { fakeBridge } from './fakeBridge.ts';

const asked = new URLSearchParams(location.search);

/**
 * The ids are the values that `workspace` takes in the address, one for each type of workspace.
 */
const workspaces: Workspace[] = [
  { id: 'local', name: 'Local', type: 'local' },
  { id: 'remote', name: 'Fernhill', type: 'remote', baseUrl: 'https://fernhill.test' },
  {
    id: 'shared',
    name: 'Finance team',
    type: 'shared',
    sharedDb: { host: 'db.fernhill.test', port: 5432, user: 'tesvo', database: 'tesvo' },
  },
];
const user = { id: '1', email: 'mara@fernhill.test', fullName: 'Mara Lindqvist', avatar: '', language: 'en' };
const active = asked.get('workspace') ?? 'local';
/**
 * 'none' becomes an empty id, so the host reports no active workspace; without the parameter it is
 * 'local'.
 */
const activeId = active === 'none' ? '' : active;

const answers: Record<string, unknown> = {
  'workspace.list': workspaces,
  'workspace.getActive': activeId,
  'workspace.getLastUsed': 'local',
  'workspace.sessions': ['local'],
  'workspace.setActive': true,
  'workspace.sharedStatus': { id: 'shared', phase: 'ready' },
  'workspace.sharedWaitReady': { id: 'shared', phase: 'ready' },
  'workspace.fetchMeta': { user, needsLogin: true },
  'auth.waitBootstrap': { status: 'success' },
  'auth.getToken': { accessToken: 'preview', refreshToken: 'preview' },
  'win.isMaximized': false,
  'win.setBillsAgentPanel': 'overlay',
  'app.getCloseBehavior': 'ask',
  'localEngine.getStatus': { phase: 'running', message: 'Running' },
  'diagnostics.usage': { data: 734_003_200, cache: 48_234_496, logs: 2_411_724, other: 1_048_576 },
  'agent.engines.getEnabled': true,
};

/**
 * Only the user and the site's version are answered, wrapped with code 0. Other paths get a 503
 * with a message.
 */
function apiAnswer(request: { path: string }): { status: number; data: unknown } {
  if (request.path === '/v1/qan/user') return { status: 200, data: { code: 0, data: { user } } };
  if (request.path === '/v1/qan/site-info') return { status: 200, data: { code: 0, data: { version: '2.18.0' } } };
  return { status: 503, data: { error: { message: 'There is no engine behind the preview.' } } };
}

/**
 * apiAnswer is passed as a function, so fakeBridge calls it with each request instead of returning
 * one fixed value.
 */
const host = fakeBridge({ ...answers, 'api.request': apiAnswer }, asked.get('platform') ?? 'linux');
// For the console: `host.push('app.onBeforeClose', { kind: 'choose', agentBusy: false })`.
Object.assign(window, { qan: host.qan, host });

/**
 * Keyed by path. A tab whose path isn't listed starts with null as its meta.
 */
const metas: Record<string, TabMeta> = {
  '/bills/account/7': {
    title: 'Shop EU',
    subtitle: 'Month',
    kind: 'Cloud account',
    fields: [{ label: 'ID', value: '5184 2093 7716 0425' }],
    icon: { type: 'provider', provider: 'AWS' },
  },
  '/allocation/domain/7': {
    title: 'Fernhill',
    kind: 'Organisation',
    fields: [],
    icon: { type: 'domain', name: 'Fernhill' },
  },
};
/**
 * `tabs` wins over `path`: tabs=/sync,/bills/account/7 opens two tabs, and active=1 then selects
 * the second. With neither, the one tab is '/'.
 */
const tabs = asked.get('tabs')?.split(',') ?? [asked.get('path') ?? '/'];
const settings: StoredSettings = {
  language: asked.get('lang') ?? 'zh',
  theme: asked.get('theme') ?? 'dark',
  sidebarCollapsed: asked.get('sidebar') === 'collapsed',
  paneGroups: [
    { tabs, tabMetas: tabs.map(path => metas[path] ?? null), activeTabIndex: Number(asked.get('active') ?? 0) },
  ],
};
// Replaces all stored settings on every load, so the address alone decides how the preview starts.
// The key must equal SETTINGS_KEY, which readSettings uses.
localStorage.setItem('qan.settings', JSON.stringify(settings));

// Has to stay a dynamic import at the end. A static one would run the page before this module's
// body, with no bridge on window and the settings of the previous load.
await import('../main.tsx');
