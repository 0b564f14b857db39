import { ExternalLink, Plus, Sparkles, X } from 'lucide-react';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SessionMeta } from '#bridge/agent.ts';
import { agentScope, useAgentScope } from '#page/app/context/agent/agentScope.ts';
import { useCurrentPageScope } from '#page/app/context/agent/currentPageScope.ts';
import { buildScopedPrompt } from '#page/app/context/agent/prompts.ts';
import { usePanes } from '#page/app/context/PanesContext.tsx';
import { useAiEnabled } from '#page/app/context/useAiEnabled.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { useKeyedState } from '#page/components/useKeyedState.ts';
import { AgentChat } from '../chat/AgentChat.tsx';
import type { AgentChatHandle } from '../chat/AgentChatProps.ts';
import { ModelPicker } from '../engines/ModelPicker.tsx';
import { useEngines } from '../engines/useEngines.ts';
import { usePickModel } from '../engines/usePickModel.ts';
import { openDomain } from '../message/proposals/openDomain.ts';
import { ProposalActions } from '../message/proposals/ProposalActions.tsx';
import { contextFor, type ContextMode, handoffOf } from './contextFor.ts';
import { PanelStart } from './PanelStart.tsx';
import { ScopeBox } from './ScopeBox.tsx';
import { useAnalysisRequest } from './useAnalysisRequest.ts';

/** The same in every language. */
const PANEL_NAME = 'Tesvo';

/** A conversation about the page beside it. */
export function BillsAgentPanel({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation(['agent', 'bills']);
  const { groups, focusedGroupId, focusedActivePath, openTab } = usePanes();
  const group = groups.find(({ id }) => id === focusedGroupId) ?? groups[0];
  const openAtEnd = (path: string) => group && openTab(group.id, path, { atEnd: true });

  const pageKey = `${group?.activeId}:${focusedActivePath}`;
  const view = useCurrentPageScope(pageKey);
  const [mode, setMode] = useKeyedState<ContextMode>(pageKey, 'view');
  const context = contextFor(mode, view, t('bills:scope.allAccounts'));
  const { report } = useAgentScope();

  const chat = useRef<AgentChatHandle>(null);
  const [running, setRunning] = useState(false);
  const [session, setSession] = useState<SessionMeta | null>(null);
  // Another number is another chat: nothing of the one before is left.
  const [epoch, setEpoch] = useState(0);
  const startNew = () => {
    chat.current?.clearDraft();
    setSession(null);
    setEpoch(now => now + 1);
  };
  const sessionId = session?.id ?? null;
  const isAnalysis = useAnalysisRequest(chat, epoch, startNew);

  const ai = useAiEnabled();
  const engines = useEngines();
  const { engine, model } = session ?? engines.defaults;
  const logo = engines.engines.find(({ id }) => id === engine)?.logo;
  const pickModel = usePickModel(sessionId, picked => setSession(now => now && { ...now, model: picked }));

  const preparePrompt = (question: string) => {
    if (isAnalysis(question)) return question;
    if (report) agentScope.setReport(null);
    return context || report ? buildScopedPrompt(context, report, question) : question;
  };
  const openInTesvo = () => {
    agentScope.setHandoff(handoffOf(context));
    openAtEnd('/agent');
  };

  return (
    <ProposalActions path={focusedActivePath}>
      <header className="flex h-[46px] shrink-0 items-center gap-1 border-b border-border pr-2 pl-4">
        <Sparkles aria-hidden className="mr-1 size-4 shrink-0 text-brand" />
        <h2 className="font-semibold">{PANEL_NAME}</h2>
        {ai.ready && !ai.enabled && <span className="ml-1 text-muted-foreground">{t('availability.off')}</span>}
        <span className="flex-1" />
        <IconButton label={t('panel.reset')} disabled={running} onClick={startNew}>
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
        key={epoch}
        ref={chat}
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
        emptyState={<PanelStart onDraft={question => chat.current?.draft(question)} />}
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
