/*
 * Connects the page's engine requests to the tools of this machine. Requests that change a tool
 * push onEnginesChanged when they are done, so that the page can ask for the list again. Looks for
 * new models run in the background and push only if something changed. Ids come from the page as
 * plain strings and are checked before a tool is touched.
 */
import { agent, type LocalEngineId } from '#bridge/agent.ts';
import type { PlainResult } from '#bridge/results.ts';
import { handle, push } from '../../handle.ts';
import type { AgentRuntime } from '../agentRuntime.ts';
import type { ReloginId } from '../localTools/engineSetup.ts';

const UNKNOWN = { ok: false, error: 'Unknown local engine.' } as const;
const isLocalEngine = (id: string): id is LocalEngineId => ['claude', 'codex', 'codebuddy'].includes(id);
const canExpire = (id: string): id is ReloginId => id === 'claude' || id === 'codex';

const announce = () => push(agent.onEnginesChanged);

/** Answers the page's list of engines and all that makes the tools of this machine ready. */
export function answerLocalEngines({
  tools,
  engineSetup,
  claudeModels,
  codexCatalog,
  listEngines,
}: AgentRuntime): void {
  /** What the tools offer may have changed; the page hears of it later. */
  const refresh = (refreshing: Promise<boolean>) => void refreshing.then(changed => changed && announce());
  // Wraps an action with the id check and the push that follows it. The push waits for the action
  // to settle, so a list asked for on it shows the new state.
  const changing = (act: (id: LocalEngineId) => Promise<PlainResult>) => async (id: string) => {
    if (!isLocalEngine(id)) return UNKNOWN;
    const result = await act(id);
    announce();
    return result;
  };

  handle(agent, {
    engines: {
      async list() {
        const looking = tools.lookAgain();
        // What was known is told at once, and what is new as soon as it is found.
        if (tools.isKnown) refresh(looking);
        else await looking;
        // Not awaited: the list below goes out with the models known so far. Asking again on the
        // resulting push starts no loop for Claude, whose next unforced look within ten minutes
        // answers false.
        refresh(claudeModels.refreshClaudeModels());
        refresh(codexCatalog.refreshCodexModels());
        return listEngines();
      },
      getClaudeCustomModels: () => claudeModels.getClaudeCustomModels(),
      setClaudeCustomModels(models) {
        claudeModels.setClaudeCustomModels(models);
        announce();
      },
      relogin: id => (canExpire(id) ? engineSetup.launchEngineLogin(id) : UNKNOWN),
      loginCommand(id) {
        if (!canExpire(id)) throw new Error(UNKNOWN.error);
        return { command: engineSetup.loginCommand(id) };
      },
      async recheck(id) {
        if (!canExpire(id)) throw new Error(UNKNOWN.error);
        const loggedIn = await engineSetup.recheckEngineLogin(id);
        // Forced, since a new login may be offered other models even within the ten minutes. The
        // login state is announced at once, and changed models bring a second push.
        refresh(id === 'claude' ? claudeModels.refreshClaudeModels(true) : codexCatalog.refreshCodexModels(true));
        announce();
        return { loggedIn };
      },
      install: changing(async id => {
        const result = await engineSetup.installLocalEngine(id);
        tools.refreshCliDetection();
        return result;
      }),
      login: changing(id => engineSetup.loginLocalEngine(id)),
      verify: changing(id => engineSetup.verifyLocalEngine(id)),
      openUsage: id => (isLocalEngine(id) ? engineSetup.openLocalEngineUsage(id) : UNKNOWN),
    },
  });
}
