// What tests and tools do with a running product, as a person would.
import type { ApiRequest } from '#bridge/api.ts';
import type { ControlClient } from '#shell/chromium/controlClient.ts';

/** Enters the local workspace from the launcher, unless one is entered already. */
export async function enterLocalWorkspace(control: ControlClient): Promise<void> {
  const active = await control.evaluate<string>('window.qan.workspace.getActive()');
  // Nothing signs in to the local engine while another one is used, so nobody would ever hear how that went.
  if (active && active !== 'local') return;
  if (!active) await control.evaluate("window.qan.workspace.setActive('local')");
  const state = await control.evaluate<{ status: string; errorMessage?: string }>('window.qan.auth.waitBootstrap()');
  if (state.status === 'error') throw new Error(`The local workspace can't be entered: ${state.errorMessage}`);
}

/** The data of the engine's answer to the page. */
export async function askEngine<Data>(control: ControlClient, request: ApiRequest): Promise<Data> {
  // A large answer comes as text.
  return control.evaluate<Data>(`window.qan.api.request(${JSON.stringify(request)})
    .then(answer => ('json' in answer ? JSON.parse(answer.json.join('')) : answer).data.data)`);
}

export interface View {
  theme?: string;
  language?: string;
}

/** Shows a route as the page's only tab, or the first of several. */
export async function openRoute(
  control: ControlClient,
  route: string | string[],
  { theme, language }: View = {},
): Promise<void> {
  const settings = {
    paneGroups: [{ tabs: [route].flat(), tabMetas: [], activeTabIndex: 0 }],
    focusedGroupIndex: 0,
    ...(theme && { theme }),
    ...(language && { language }),
  };
  // The old document writes its tabs when it goes; so the new ones are written after that, by the document that comes.
  const { identifier } = await control.cdp<{ identifier: string }>('Page.addScriptToEvaluateOnNewDocument', {
    source: `if (window === top) { const key = 'qan.settings'; localStorage.setItem(key, JSON.stringify({
      ...JSON.parse(localStorage.getItem(key) ?? '{}'), ...${JSON.stringify(settings)} })); }`,
  });
  await control.evaluate("document.documentElement.dataset.leaving = ''");
  await control.evaluate('setTimeout(() => location.reload()); true');
  await control.waitFor("!('leaving' in document.documentElement.dataset) && !!document.querySelector('#root > *')");
  await control.cdp('Page.removeScriptToEvaluateOnNewDocument', { identifier });
}

/** Waits until fonts are there, nothing loads and the page has stood still for a moment. */
export async function settled(control: ControlClient, quietMs = 500): Promise<void> {
  await control.evaluate(`document.fonts.ready.then(() => new Promise(resolve => {
    const started = performance.now();
    let last = started;
    const observer = new MutationObserver(() => { last = performance.now(); });
    observer.observe(document.body, { subtree: true, childList: true, attributes: true, characterData: true });
    const look = () => {
      const now = performance.now();
      // The page of a tab that isn't shown waits for its return.
      const loads = () =>
        [...document.querySelectorAll('[aria-busy="true"], [data-loading="true"]')].some(each => each.checkVisibility());
      if ((now - last > ${quietMs} && !loads()) || now - started > 20000) { observer.disconnect(); resolve(true); }
      else setTimeout(look, 50);
    };
    look();
  }))`);
}
