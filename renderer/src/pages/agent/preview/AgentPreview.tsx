/*
 * Shows a web page in a native browser view next to the conversation, with navigation buttons, an
 * address line and a close button. React draws only the frame: the `reserved` div marks the room
 * for the page, and `useNativeView` gets it with the view's id and url. The id joins everything
 * together, since buttons, later url changes and the final destroy all address the view by it.
 * What the view reports back feeds the buttons and the address line.
 */
import { Globe, X } from 'lucide-react';
import { use, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { NavigateAction } from '#bridge/browserView.ts';
import { usePanes } from '#page/app/context/PanesContext.tsx';
import { useTabs } from '#page/app/context/TabsContext.tsx';
import { hostOf, useNativeView } from '#page/app/context/useNativeView.ts';
import { BrowserButtons } from '#page/components/BrowserButtons.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { ToastHeightContext } from '#page/components/useToast.tsx';

const VIEW_ID = 'agent-preview';

interface AgentPreviewProps {
  url: string;
  onClose: () => void;
}

/** Each pane can show a site of its own. */
function usePreviewId(): string {
  const tabId = useTabs().activeId;
  // The first pane, and a tab found in no pane (-1), share the plain id; index 1 gives
  // `agent-preview-2`.
  const pane = usePanes().groups.findIndex(({ tabs }) => tabs.some(({ id }) => id === tabId));
  return pane > 0 ? `${VIEW_ID}-${pane + 1}` : VIEW_ID;
}

/** The web page behind a link of an answer, beside the conversation. */
export function AgentPreview({ url, onClose }: AgentPreviewProps) {
  const { t } = useTranslation('agent');
  const viewId = usePreviewId();
  const reserved = useRef<HTMLDivElement>(null);
  const view = useNativeView(viewId, url, reserved);
  const toastHeight = use(ToastHeightContext);
  const { navigate, destroy } = window.qan.browserView;
  const go = (action: NavigateAction) => navigate(viewId, action);

  // After the view was laid out, which this ends.
  useEffect(() => () => destroy(viewId), [viewId, destroy]);
  // Starts at the first url, which `useNativeView` was already given, so mounting sends no second
  // navigation. Only a later change of the prop does.
  const shown = useRef(url);
  useEffect(() => {
    if (shown.current === url) return;
    shown.current = url;
    navigate(viewId, { type: 'url', url });
  }, [viewId, url, navigate]);

  // `||` rather than `??`, so that an empty url from the view also falls back to the link.
  const address = view?.url || url;
  return (
    <aside className="flex w-[46%] min-w-[380px] shrink-0 flex-col border-l border-border">
      <div className="flex h-10 shrink-0 items-center gap-1 border-b border-border px-2">
        <BrowserButtons view={view} onNavigate={go} />
        <div
          title={address}
          className="mx-1 flex h-7 min-w-0 flex-1 items-center gap-2 rounded-control bg-secondary px-2.5 text-[13px]"
        >
          <Globe aria-hidden className="size-3.5 shrink-0 text-muted-on-shell" />
          <span className="truncate">{view?.title || hostOf(address) || url}</span>
        </div>
        <IconButton className="size-8" label={t('misc.closePreview')} onClick={onClose}>
          <X aria-hidden />
        </IconButton>
      </div>
      <div ref={reserved} className="min-h-0 flex-1" style={{ marginBottom: toastHeight }} />
    </aside>
  );
}
