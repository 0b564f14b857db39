/*
 * Shows the templates for a new dashboard and, below them, the saved ones. A blank dashboard opens
 * at once by navigation, while any other choice is kept as a step and opens the dialog for it. The
 * page also names its tab and breadcrumb and resumes unsaved dashboards for the current data
 * owner.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { DashboardService, NEW_DASHBOARD_ID } from '#page/api/DashboardService.ts';
import { qk } from '#page/api/queryKeys.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useDataOwner } from '#page/app/context/useDataOwner.ts';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { useIsPhone } from '#page/components/useMediaQuery.ts';
import { CreateDashboardDialog } from '../create/CreateDashboardDialog.tsx';
import { DashboardTemplateGallery } from '../create/DashboardTemplateGallery.tsx';
import type { TemplateStep } from '../create/TemplateStep.ts';
import { resumeUnsaved } from '../page/openDashboards.ts';
import { DashboardsTable } from './DashboardsTable.tsx';

/** The saved dashboards, below the ways to start a new one. */
export function DashboardsListPage() {
  const { t } = useTranslation('bills');
  const navigate = useNavigate();
  // The template being set up; null while the dialog is closed.
  const [step, setStep] = useState<TemplateStep | null>(null);
  const list = useAsyncData(() => DashboardService.listDashboards(), [], { name: qk.dashboards.list() });
  const owner = useDataOwner();
  // Runs again when the data owner changes.
  useEffect(() => resumeUnsaved(owner), [owner]);
  // Also empty while loading or after a failure, so its length alone doesn't say that there are no
  // dashboards.
  const dashboards = list.data?.data?.dashboards ?? [];

  const title = t('dashboard.breadcrumb');
  useTabMeta({ title, kind: title, fields: [{ label: t('dashboard.count'), value: String(dashboards.length) }] });
  const narrow = useIsPhone();
  useShellBreadcrumb(narrow ? [title] : [t('nav:sectionCost'), title]);

  // The text for an empty list needs an answer without an error. In all other cases the table is
  // shown and gets the whole query, with its state. The dialog's key makes it start afresh for
  // another step.
  return (
    <div className="min-h-0 flex-1 overflow-y-auto p-3 [scrollbar-gutter:stable]">
      <DashboardTemplateGallery
        onPick={choice => (choice === 'blank' ? void navigate(`/dashboard/${NEW_DASHBOARD_ID}`) : setStep(choice))}
      />
      {list.data && !list.cause && dashboards.length === 0 ? (
        <p className="mt-4 rounded-card border border-dashed border-border px-6 py-10 text-center text-muted-foreground">
          {t('dashboard.emptyList.desc')}
        </p>
      ) : (
        <DashboardsTable dashboards={dashboards} list={list} />
      )}
      {step && <CreateDashboardDialog key={step} step={step} onClose={() => setStep(null)} />}
    </div>
  );
}
