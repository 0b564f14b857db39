/*
 * Connects what the page asks over the agent bridge to the runtime's stores and services. Turns,
 * chats and settings each hand `handle` their own part of the same `agent` contract. Many handlers
 * only pass their arguments on; others add the active workspace, stop running work before its data
 * goes, or push an event once a change is stored.
 */
import { agent, type StoredMessage } from '#bridge/agent.ts';
import { JsonText, LARGE_TEXT } from '#shell/index.ts';
import { handle, push } from '../handle.ts';
import { getActiveWorkspaceId } from '../workspace/workspaceStore.ts';
import type { AgentRuntime } from './agentRuntime.ts';
import { offeredDefaults } from './dispatch/agentPrefs.ts';
import { answerLocalEngines } from './engineList/answerLocalEngines.ts';
import { deleteProvider } from './providers/demoProvider.ts';
import { PROVIDER_PRESETS } from './providers/providerPresets.ts';
import { deleteUserSkill, getSkillSource, listSkills, saveUserSkill, setSkillEnabled } from './skills/skills.ts';

/** Answers all that the page asks of the agent. */
export function registerAgentIpc(runtime: AgentRuntime): void {
  answerTurns(runtime);
  answerChats(runtime);
  answerSettings(runtime);
  answerLocalEngines(runtime);
}

function answerTurns({ turns }: AgentRuntime): void {
  handle(agent, {
    send: params => turns.send(params),
    regenerate: params => turns.regenerate(params),
    activeRun: sessionId => turns.activeRun(sessionId),
    // Takes the id of a run, whereas `activeRun` above and `cancelIn` below go by chats; the ids
    // are not interchangeable.
    cancel: runId => turns.cancel(runId),
    respondPrompt: (promptId, response) => turns.respondPrompt(promptId, response),
  });
}

function answerChats({ chats: { sessions, messages, groups }, prefs, turns }: AgentRuntime): void {
  // One chat and many go the same way, so a whole batch ends in a single push.
  const remove = (sessionIds: string[]) => {
    // Runs are cancelled while their chats still exist; after the deletion a run could go on for a
    // chat that is gone.
    turns.cancelIn(sessionIds);
    sessions.deleteSessions(sessionIds);
    push(agent.onSessionsChanged);
  };
  handle(agent, {
    sessions: {
      // The active workspace is read at each call and not at registration, so a switch counts from
      // the next request on.
      list: () => sessions.listSessions(getActiveWorkspaceId()),
      create(title, options) {
        const { engine, model } = prefs.getDefaults();
        // The options are spread last and win: defaults of engine a and model m with the option
        // model n give engine a and model n.
        return sessions.createSession({ workspaceId: getActiveWorkspaceId(), title, engine, model, ...options });
      },
      get(sessionId) {
        // The store gives JSON text. Below `LARGE_TEXT` it is parsed here; from exactly that
        // length on it is passed along unparsed in a `JsonText`. The cast hides this, so code in
        // this process must not rely on getting an array.
        const text = messages.getMessagesText(sessionId);
        // It says what the messages are.
        return (text.length < LARGE_TEXT ? JSON.parse(text) : new JsonText([text])) as StoredMessage[];
      },
      remove: sessionId => remove([sessionId]),
      removeMany: remove,
      rename: (sessionId, title) => sessions.renameSession(sessionId, title),
      setGroup: (sessionId, groupId) => sessions.setSessionGroup(sessionId, groupId),
      setModel: (sessionId, model) => sessions.setSessionModel(sessionId, model),
    },
    groups: {
      list: () => groups.listGroups(getActiveWorkspaceId()),
      create: name => groups.createGroup(getActiveWorkspaceId(), name),
      rename: (groupId, name) => groups.renameGroup(groupId, name),
      remove: groupId => groups.deleteGroup(groupId),
    },
  });
}

function answerSettings(runtime: AgentRuntime): void {
  const { prefs, dispatch, turns, providers, providerChecks, ownToolServers } = runtime;
  handle(agent, {
    engines: {
      getEnabled: () => prefs.isAiEnabled(),
      setEnabled(enabled) {
        prefs.setAiEnabled(enabled);
        // Saving the switch comes first, then completions and turns already under way are stopped.
        // Switching on starts nothing here.
        if (!enabled) {
          dispatch.cancelAiCompletions();
          turns.cancelAll();
        }
        push(agent.onEnginesChanged);
      },
      async getDefaults() {
        // The engines listed below depend on a finished look at the tools, so the first request
        // waits for one; later ones skip it while `isKnown` holds.
        if (!runtime.tools.isKnown) await runtime.tools.lookAgain();
        return offeredDefaults(prefs.getDefaults(), runtime.listEngines());
      },
      setDefaults(defaults) {
        prefs.setDefaults(defaults);
        push(agent.onEnginesChanged);
      },
    },
    providers: {
      list: () => ({ presets: PROVIDER_PRESETS, configured: providers.listConfiguredProviders() }),
      save(config) {
        // A provider's change is announced as a change of engines. If saving throws, nothing is
        // pushed.
        const id = providers.saveProvider(config);
        push(agent.onEnginesChanged);
        return id;
      },
      remove(id) {
        deleteProvider(providers, prefs, id);
        push(agent.onEnginesChanged);
      },
      test: config => providerChecks.testProvider(config),
      models: config => providerChecks.listProviderModels(config),
    },
    mcp: {
      list: () => ownToolServers.listMcpConfigs(),
      save: config => ownToolServers.saveMcpConfig(config),
      remove: id => ownToolServers.removeMcpConfig(id),
      toggle: (id, enabled) => ownToolServers.setMcpEnabled(id, enabled),
    },
    skills: {
      list: listSkills,
      toggle: setSkillEnabled,
      save: saveUserSkill,
      remove: deleteUserSkill,
      source: getSkillSource,
    },
  });
}
