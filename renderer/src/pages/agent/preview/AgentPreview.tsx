import { Globe, X } from 'lucide-react';
import { use, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { NavigateAction } from '#bridge/browserView.ts';
import { hostOf, useNativeView } from '#page/app/context/useNativeView.ts';
import { BrowserButtons } from '#page/components/BrowserButtons.tsx';
import { IconButton } from '#page/components/IconButton.tsx';
import { ToastHeightContext } from '#page/components/useToast.tsx';

const VIEW_ID = 'agent-preview';

const taken = new Set<string>();

/** A view of its own for each preview on screen: two panes can show one each. */
function takeViewId(): string {
  let id = VIEW_ID;
  for (let next = 2; taken.has(id); next++) id = `${VIEW_ID}-${next}`;
  taken.add(id);
  return id;
}

interface AgentPreviewProps {
  url: string;
  onClose: () => void;
}

/** The web page behind a link of an answer, beside the conversation. */
export function AgentPreview(props: AgentPreviewProps) {
  const [viewId, setViewId] = useState<string>();
  useLayoutEffect(() => {
    const id = takeViewId();
    setViewId(id);
    return () => {
      taken.delete(id);
      setViewId(undefined);
    };
  }, []);
  return viewId && <Preview key={viewId} viewId={viewId} {...props} />;
}

function Preview({ viewId, url, onClose }: AgentPreviewProps & { viewId: string }) {
  const { t } = useTranslation('agent');
  const reserved = useRef<HTMLDivElement>(null);
  const view = useNativeView(viewId, url, reserved);
  const toastHeight = use(ToastHeightContext);
  const { navigate, destroy } = window.qan.browserView;
  const go = (action: NavigateAction) => navigate(viewId, action);

  // After the view was laid out, which this ends.
  useEffect(() => () => destroy(viewId), [viewId, destroy]);
  const shown = useRef(url);
  useEffect(() => {
    if (shown.current === url) return;
    shown.current = url;
    navigate(viewId, { type: 'url', url });
  }, [viewId, url, navigate]);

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
