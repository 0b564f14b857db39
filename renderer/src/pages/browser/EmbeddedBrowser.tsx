import { use, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import type { NavigateAction } from '#bridge/browserView.ts';
import { usePanes } from '#page/app/context/PanesContext.tsx';
import { useTabs } from '#page/app/context/TabsContext.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { BrowserButtons } from '#page/components/BrowserButtons.tsx';
import { ToastHeightContext } from '#page/components/useToast.tsx';
import { AddressField } from './AddressField.tsx';
import { normalizeInput } from './addresses.ts';
import { hostOf, useNativeView } from '#page/app/context/useNativeView.ts';

/** A web page in a tab. The page of the tab itself is only the toolbar; the site is a view of the host's. */
export function EmbeddedBrowser() {
  const { t } = useTranslation('agent');
  const viewId = useTabs().activeId;
  const [query, setQuery] = useSearchParams();
  const [fresh] = useState(() => !query.get('url'));
  const [startAddress] = useState(() => normalizeInput(query.get('url') ?? ''));
  const reserved = useRef<HTMLDivElement>(null);
  const view = useNativeView(viewId, startAddress, reserved);
  const zoom = usePanes().getContentZoom(viewId);
  useEffect(() => window.qan.browserView.setZoom(viewId, zoom), [viewId, zoom]);

  // The site would cover them.
  const toastHeight = use(ToastHeightContext);

  // The tab comes back with the site that it was left with.
  const shown = view?.url;
  useEffect(() => {
    if (shown && /^https?:/.test(shown) && query.get('url') !== shown) setQuery({ url: shown }, { replace: true });
  }, [shown, query, setQuery]);

  const address = shown ?? startAddress;
  const site = hostOf(address) || t('browser.title');
  useTabMeta({
    title: view?.title || site,
    kind: site,
    fields: [{ label: 'URL', value: address }],
    ...(view?.favicon && { icon: { type: 'favicon', url: view.favicon } }),
  });

  const navigate = (action: NavigateAction) => window.qan.browserView.navigate(viewId, action);
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div className="app-no-drag flex h-[46px] shrink-0 items-center gap-1 border-b border-border px-2">
        <BrowserButtons view={view} onNavigate={navigate} />
        <AddressField fresh={fresh} address={address} told={view} onGo={url => navigate({ type: 'url', url })} />
      </div>
      <div ref={reserved} className="min-h-0 flex-1" style={{ marginBottom: toastHeight }} />
    </div>
  );
}
