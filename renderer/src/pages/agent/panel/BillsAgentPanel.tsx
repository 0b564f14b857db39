/*
 * Shows a chat beside the focused page and decides what each question carries along. The focused
 * tab and its path give the view, `contextFor` cuts it down to the chosen mode, and
 * `preparePrompt` puts that and a waiting report in front of the question. Which chat is open
 * lives in one state, `chat`: a new number mounts `AgentChat` afresh, while a new session under
 * the same number leaves it standing. Requests for an analysis, reports and the handoff to the
 * agent's own page go through the shared `agentScope`.
 */
import { ExternalLink, Plus, Sparkles, X } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SessionMeta } from '#bridge/agent.ts';
import { agentScope, type AgentScopeState, useAgentScope } from '#page/app/context/agent/agentScope.ts';
import { useCurrentPageScope } from '#page/app/context/agent/currentPageScope.ts';
import { buildScopedPrompt } from '#page/app/context/agent/prompts.ts';
import { usePanes } from '#page/app/context/PanesContext.tsx';
import { useAiEnabled } from '#page/app/context/useAiEnabled.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { AgentChat } from '../chat/AgentChat.tsx';
import { ModelPicker } from '../engines/ModelPicker.tsx';
import { useEngines } from '../engines/useEngines.ts';
import { usePickModel } from '../engines/usePickModel.ts';
import { openDomain } from '../message/proposals/openDomain.ts';
import { ProposalActions } from '../message/proposals/ProposalActions.tsx';
import { useLeaveDeleted } from '../sessions/useLeaveDeleted.ts';
import { useSessions } from '../sessions/useSessions.ts';
import { contextFor, type ContextMode, handoffOf } from './contextFor.ts';
import { PanelStart } from './PanelStart.tsx';
import { ScopeBox } from './ScopeBox.tsx';

/** The same in every language. */
const PANEL_NAME = 'Tesvo';

interface OpenChat {
  /** Another number is another chat: nothing of the one before is left. */
  number: number;
  /** None before the first question. */
  session: SessionMeta | null;
  /** What a view has asked for, if the chat begins with that. */
  analysis?: AgentScopeState['analysisRequest'];
}

/** A conversation about the page beside it. */
export function BillsAgentPanel({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation(['agent', 'bills']);
  const { groups, focusedGroupId, focusedActivePath, openTab } = usePanes();
  // Falls back to the first group if none has the focus. Without any group, `openAtEnd` does
  // nothing.
  const group = groups.find(({ id }) => id === focusedGroupId) ?? groups[0];
  const openAtEnd = (path: string) => group && openTab(group.id, path, { atEnd: true });

  // Made of tab and path, so the view and the chosen mode belong to one page in one tab, and
  // following a link within the tab counts as another page.
  const pageKey = `${group?.activeId}:${focusedActivePath}`;
  const view = useCurrentPageScope(pageKey);
  const [mode, setMode] = useKeyedState<ContextMode>(pageKey, 'view');
  const { report, analysisRequest } = useAgentScope();
  const context = contextFor(mode, view, t('bills:scope.allAccounts'));

  const [running, setRunning] = useState(false);
  const [chat, setChat] = useState<OpenChat>({ number: 0, session: null });
  const { session, analysis } = chat;
  // Counts up from the latest state, so each start gives `AgentChat` another key and drops its
  // messages and its session.
  const startNew = (request?: OpenChat['analysis']) =>
    setChat(({ number }) => ({ number: number + 1, session: null, analysis: request }));
  // Set while rendering, which React allows for a component's own state as long as it comes to
  // rest. It does, because `startNew` stores this very request as `analysis`, so the next pass
  // finds both the same. They are compared as objects, so a fresh request with the same words
  // still begins a new chat.
  if (analysisRequest && analysisRequest !== analysis) startNew(analysisRequest);
  // Keeps the number: a new one would remount the chat just when its first question has created
  // the session.
  const setSession = (next: SessionMeta) => setChat(now => ({ ...now, session: next }));
  const sessionId = session?.id ?? null;

  const { sessions, refresh } = useSessions();
  // What was typed stays, and begins a new one.
  useLeaveDeleted(sessions, sessionId, () => setChat(({ number }) => ({ number, session: null })));

  const ai = useAiEnabled();
  // Its defaults count only until there is a session. The listed session goes first, then the copy
  // in `chat`, which covers one that the list doesn't have yet.
  const engines = useEngines();
  // The agent's own page may have given it another model since.
  const { engine, model } = sessions.data?.find(({ id }) => id === sessionId) ?? session ?? engines.defaults;
  const logo = engines.engines.find(({ id }) => id === engine)?.logo;
  const pickModel = usePickModel(sessionId, refresh);

  // Turns what was asked into what is sent. The analysis is recognised by its exact text; it takes
  // neither context nor report, so a waiting report stays for the question after it.
  const preparePrompt = (question: string) => {
    // It describes its view itself.
    if (analysis && question === analysis.prompt) {
      agentScope.consumeAnalysis(analysis.id);
      return question;
    }
    // A report goes along once. Clearing it here does not touch the constant `report` of this
    // render, which the next line still puts into the prompt.
    if (report) agentScope.setReport(null);
    return context || report ? buildScopedPrompt(context, report, question) : question;
  };
  const openInTesvo = () => {
    // Set before the tab opens, so the scope is there when the agent's page first looks for it.
    agentScope.setHandoff({ scope: handoffOf(context) });
    openAtEnd('/agent');
  };

  // The proposals and the chat are given the same path, so both mean the organisation of the
  // focused page. A new chat can't be begun while an answer is running, and the engine is locked
  // once a session exists, though its model can still change.
  return (
    <ProposalActions path={focusedActivePath}>
      <header className="flex h-[46px] shrink-0 items-center gap-1 border-b border-border pr-2 pl-4">
        <Sparkles aria-hidden className="mr-1 size-4 shrink-0 text-brand" />
        <h2 className="font-semibold">{PANEL_NAME}</h2>
        {ai.ready && !ai.enabled && <span className="ml-1 text-muted-foreground">{t('availability.off')}</span>}
        <span className="flex-1" />
        <IconButton label={t('panel.reset')} disabled={running} onClick={() => startNew()}>
          <Plus aria-hidden />
        </IconButton>
        <IconButton label={t('homeScope.openInTesvo')} onClick={openInTesvo}>
          <ExternalLink aria-hidden />
        </IconButton>
        <IconButton label={t('panel.close')} onClick={onClose}>
          <X aria-hidden />
        </IconButton>
      </header>
      <AgentChat
        key={chat.number}
        firstQuestion={analysis?.prompt}
        compact
        sessionId={sessionId}
        engine={engine}
        {...(logo && { engineLogo: logo })}
        noEngine={engines.noEngine}
        domainId={openDomain(focusedActivePath)}
        onOpenSettings={() => openAtEnd('/agent-settings')}
        onSessionCreated={setSession}
        onRunningChange={setRunning}
        preparePrompt={preparePrompt}
        EmptyState={PanelStart}
        aboveInput={
          <ScopeBox
            mode={mode}
            onMode={setMode}
            hasView={view !== undefined}
            context={context}
            report={report}
            onRemoveReport={() => agentScope.setReport(null)}
          />
        }
        inputFooter={
          <ModelPicker
            engines={engines.engines}
            engine={engine}
            model={model}
            engineLocked={session !== null}
            onChange={(...picked) => void pickModel(...picked)}
          />
        }
      />
    </ProposalActions>
  );
}
