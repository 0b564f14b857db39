/*
 * Shows the clouds' status feed under the page's title, which also names the tab and ends the
 * breadcrumb. The older history view is handed over as a fallback, and the feed view decides
 * whether to show it.
 */
import { lazy, Suspense } from 'react';
import { useTranslation } from 'react-i18next';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { CloudHealthWeb } from './feed/CloudHealthWeb.tsx';

// Only older engines need it, and it brings an HTML parser.
const CloudHealthStatus = lazy(async () => ({
  default: (await import('./history/CloudHealthStatus.tsx')).CloudHealthStatus,
}));

/** How the public clouds are doing. */
export function ToolsPage() {
  const { t } = useTranslation('nav');
  const title = t('tools');
  useTabMeta({ title, kind: title, fields: [] });
  useShellBreadcrumb([t('sectionTools'), title]);
  // Passing the element loads nothing yet: the import starts when the fallback is first rendered,
  // with the loading state shown until it arrives.
  return (
    <CloudHealthWeb
      fallback={
        <Suspense fallback={<LoadingState />}>
          <CloudHealthStatus />
        </Suspense>
      }
    />
  );
}
