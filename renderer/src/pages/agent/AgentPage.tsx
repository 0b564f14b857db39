/*
 * Lays out the agent's page: a foldable list of conversations, the open conversation under its
 * header, and a site's preview beside it. Which conversation is open is read from the `session`
 * parameter of the address, so opening, creating and leaving one go through `open`, and title,
 * group, engine and model follow from finding that id among the loaded sessions. The chat reports
 * usage, limits, running sessions and a site to browse through callbacks; the page keeps these in
 * state and hands them to the list, the input's tools and the preview.
 */
import { PanelLeftClose, PanelLeftOpen, SquarePen } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import type { AgentLimits, AgentUsage } from '#bridge/agent.ts';
import { useTabs } from '#page/app/context/TabsContext.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { Badge } from '#page/components/Badge.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { useOverflowMode } from '#page/components/useOverflowMode.ts';
import { AgentChat } from './chat/AgentChat.tsx';
import { AiProviderLogo } from './engines/AiProviderLogo.tsx';
import { useEngines } from './engines/useEngines.ts';
import { usePickModel } from './engines/usePickModel.ts';
import { InputTools } from './InputTools.tsx';
import { ProposalActions } from './message/proposals/ProposalActions.tsx';
import { McpIndicator } from './McpIndicator.tsx';
import { AgentPreview } from './preview/AgentPreview.tsx';
import { useHomeScope } from './scope/useHomeScope.tsx';
import { SessionList } from './sessions/SessionList.tsx';
import { shownTitle } from './sessions/shownTitle.ts';
import { useLeaveDeleted } from './sessions/useLeaveDeleted.ts';
import { useSessions } from './sessions/useSessions.ts';
import { useHandoff } from './useHandoff.ts';

/** Below this width the list of conversations lies over the open one. */
const ROOM_FOR_LIST = 800;

/** The user's conversations with the agent. The address names the open one. */
export function AgentPage() {
  const { t } = useTranslation(['agent', 'nav']);
  const tabs = useTabs();
  const openSettings = () => tabs.open('/agent-settings', { atEnd: true });

  const [query, setQuery] = useSearchParams();
  const activeId = query.get('session');
  // Null drops the parameter, which stands for a new conversation. The updater starts from the
  // current address, so other parameters survive, and replacing the history entry keeps "back"
  // from stepping through every conversation that was opened.
  const open = (sessionId: string | null) =>
    setQuery(
      now => {
        const next = new URLSearchParams(now);
        if (sessionId) next.set('session', sessionId);
        else next.delete('session');
        return next;
      },
      { replace: true },
    );

  const { sessions, groups, refresh } = useSessions();
  useLeaveDeleted(sessions, activeId, () => open(null));
  // Undefined for a new conversation, while the list still loads, and for an id that the list does
  // not hold.
  const active = sessions.data?.find(({ id }) => id === activeId);
  const group = groups.data?.find(({ id }) => id === active?.groupId);
  const engines = useEngines();
  // Without a loaded conversation the defaults stand in, also for one just created, until
  // `refresh` has brought it into the list.
  const { engine, model } = active ?? engines.defaults;
  const logo = engines.engines.find(({ id }) => id === engine)?.logo;
  const pickModel = usePickModel(activeId, refresh);

  const handoff = useHandoff(activeId);
  const scope = useHomeScope(activeId, handoff?.scope);

  const [runningIds, setRunningIds] = useState<string[]>([]);
  // What the chat told last. The object is spread into `InputTools`, so its keys must stay the
  // names of the props there.
  const [meta, setMeta] = useState<{ usage: AgentUsage | null; limits: AgentLimits | null }>({
    usage: null,
    limits: null,
  });
  const [previewUrl, setPreviewUrl] = useState<string>();
  // The site ends with the page's time on screen.
  useEffect(() => () => setPreviewUrl(undefined), []);

  // Stays undefined without a loaded conversation, and then the tab gets no title from here. A
  // loaded one whose shown title is empty gets the text for a new conversation.
  const title = active && (shownTitle(active.title) || t('sidebar.newChat'));
  useTabMeta(title ? { title, kind: t('nav:agent'), fields: [] } : null);

  const { ref: room, compact } = useOverflowMode(ROOM_FOR_LIST);
  const [listOpen, setListOpen] = useState(false);
  // Only a list that lies over the chat closes by Escape or by a click beside it. Where there is
  // room for both it stays until its button is pressed.
  const listFloats = listOpen && compact;
  useEffect(() => {
    if (!listFloats) return undefined;
    const close = (event: KeyboardEvent) => {
      // A press that another element has already handled is left alone, so that one Escape does
      // not close two things.
      if (event.key === 'Escape' && !event.defaultPrevented) setListOpen(false);
    };
    window.addEventListener('keydown', close);
    return () => window.removeEventListener('keydown', close);
  }, [listFloats]);
  // A floating list would cover the conversation just chosen, so it closes after the choice; next
  // to the chat it stays open.
  const openFromList = (sessionId: string | null) => {
    open(sessionId);
    if (compact) setListOpen(false);
  };

  return (
    <div ref={room} className="relative flex h-full min-h-0">
      {listFloats && (
        <button
          type="button"
          tabIndex={-1}
          aria-label={t('sidebar.collapse')}
          className="absolute inset-0 z-10 cursor-default"
          onClick={() => setListOpen(false)}
        />
      )}
      {listOpen && (
        <SessionList
          className={compact ? 'absolute inset-y-0 left-0 z-10 shadow-float' : ''}
          sessions={sessions}
          groups={groups}
          activeId={activeId}
          runningIds={runningIds}
          engines={engines.engines}
          onOpen={openFromList}
          onNewChat={() => openFromList(null)}
          refresh={refresh}
        />
      )}
      <div className="flex min-w-0 flex-1 flex-col">
        <header className="flex h-[46px] shrink-0 items-center gap-2 border-b border-border px-3">
          <IconButton
            label={listOpen ? t('sidebar.collapse') : t('sidebar.expand')}
            aria-expanded={listOpen}
            onClick={() => setListOpen(!listOpen)}
          >
            {listOpen ? <PanelLeftClose aria-hidden /> : <PanelLeftOpen aria-hidden />}
          </IconButton>
          {!listOpen && (
            <IconButton label={t('sidebar.newChat')} disabled={!activeId} onClick={() => open(null)}>
              <SquarePen aria-hidden />
            </IconButton>
          )}
          <AiProviderLogo logo={logo} className="size-5" />
          <h1 className="min-w-0 truncate font-semibold" title={title}>
            {title ?? t('sidebar.newChat')}
          </h1>
          {group && (
            <Badge variant="secondary" className="shrink">
              <span className="truncate">{group.name}</span>
            </Badge>
          )}
          <span className="flex-1" />
          <McpIndicator onManage={openSettings} />
        </header>
        <div className="flex min-h-0 flex-1">
          <div className="@container/chat flex min-w-0 flex-1 flex-col">
            <ProposalActions>
              <AgentChat
                sessionId={activeId}
                firstQuestion={handoff?.question}
                engine={engine}
                {...(logo && { engineLogo: logo })}
                noEngine={engines.noEngine}
                onOpenSettings={openSettings}
                onSessionCreated={({ id }) => {
                  // Comes before `open`, which changes the id that `useHomeScope` is called with:
                  // the scope chosen while there was no id is tied to the new one first. The
                  // refresh then loads the entry from which title, engine and model are read.
                  scope.keepFor(id);
                  open(id);
                  refresh();
                }}
                onActivity={refresh}
                onMeta={(usage, limits) => setMeta({ usage, limits })}
                onRunningSessionsChange={setRunningIds}
                onBrowse={setPreviewUrl}
                preparePrompt={scope.preparePrompt}
                aboveInput={scope.aboveInput}
                inputFooter={
                  <InputTools
                    engines={engines}
                    engine={engine}
                    model={model}
                    engineLocked={activeId !== null}
                    onPick={(...picked) => void pickModel(...picked)}
                    onOpenSettings={openSettings}
                    {...meta}
                  />
                }
              />
            </ProposalActions>
          </div>
          {previewUrl && <AgentPreview url={previewUrl} onClose={() => setPreviewUrl(undefined)} />}
        </div>
      </div>
    </div>
  );
}
