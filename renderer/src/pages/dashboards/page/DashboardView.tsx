import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate, useParams } from 'react-router';
import { NEW_DASHBOARD_ID } from '#page/api/DashboardService.ts';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { Button } from '#page/components/Button.tsx';
import { createNewPanel, nextPanelId } from '../DashboardPanel.ts';
import { DeleteDashboardModal } from '../DeleteDashboardModal.tsx';
import { useDashboardEditor } from '../editor/DashboardEditor.tsx';
import { PanelGrid } from '../grid/PanelGrid.tsx';
import { PanelInspector } from '../inspector/PanelInspector.tsx';
import { DashboardToolbar } from './DashboardToolbar.tsx';
import { EmptyDashboard } from './EmptyDashboard.tsx';
import { useDashboardPage } from './useDashboardPage.ts';

/** One dashboard, which saves itself. */
export function DashboardView() {
  const { t } = useTranslation('bills');
  const { dashboardId = NEW_DASHBOARD_ID } = useParams();
  const navigate = useNavigate();
  const editor = useDashboardEditor();
  const { parsed, currentPanel, hasChanges, saving } = editor;
  const { problem } = useDashboardPage(dashboardId);
  const [deleting, setDeleting] = useState(false);

  const panels = parsed?.panels ?? [];
  const name = parsed?.name || t('dashboard.untitled');
  const kind = t('dashboard.breadcrumb');
  useTabMeta({
    title: name,
    subtitle: kind,
    kind,
    fields: [
      { label: t('dashboard.col.name'), value: name },
      { label: t('dashboard.panelCount'), value: String(panels.length) },
    ],
  });

  const addPanel = () => {
    editor.startEditing();
    editor.setCurrentPanel(createNewPanel(nextPanelId(panels), panels));
  };
  // What isn't in the dashboard yet comes into it with "Done".
  const isNew = currentPanel !== null && panels.every(({ id }) => id !== currentPanel.id);
  const failure = problem && (
    <p role="alert" className="shrink-0 bg-destructive/12 px-3.5 py-2 text-destructive wrap-anywhere select-text">
      {problem}
    </p>
  );
  // Whoever has removed the last panel can bring it back.
  if (panels.length === 0 && !currentPanel && !editor.canUndo && !editor.canRedo) {
    return (
      <>
        {failure}
        <EmptyDashboard>
          <Button variant="outline" onClick={() => void navigate('/dashboard')}>
            {t('dashboard.back')}
          </Button>
          <Button onClick={addPanel}>
            <Plus aria-hidden />
            {t('dashboard.addPanel')}
          </Button>
        </EmptyDashboard>
      </>
    );
  }
  return (
    <>
      <DashboardToolbar
        onDelete={() => setDeleting(true)}
        onAddPanel={addPanel}
        onUndo={editor.undo}
        onRedo={editor.redo}
        canUndo={editor.canUndo}
        canRedo={editor.canRedo}
        saving={saving}
        hasChanges={hasChanges}
      />
      {failure}
      <div className="flex min-h-0 flex-1 flex-col overflow-y-auto">
        {panels.length === 0 && !currentPanel && <EmptyDashboard />}
        {panels.length === 0 && currentPanel && (
          <p className="px-6 py-16 text-center text-muted-foreground">{t('dashboard.pendingPanel')}</p>
        )}
        {panels.length > 0 && (
          <PanelGrid
            panels={panels}
            granularity={editor.granularity}
            from={editor.from}
            to={editor.to}
            toCurrency={editor.toCurrency}
            editing={editor.isEditing}
            onLayoutChange={editor.updatePanels}
            onSettle={editor.settlePanels}
            onEditPanel={editor.setCurrentPanel}
            onRemovePanel={editor.removePanel}
          />
        )}
      </div>
      <PanelInspector
        open={currentPanel !== null}
        isNew={isNew}
        onClose={editor.clearCurrentPanel}
        onDone={() => {
          if (isNew) editor.commitCurrentPanel();
          editor.clearCurrentPanel();
        }}
      />
      {deleting && (
        <DeleteDashboardModal
          dashboard={{ id: dashboardId, name }}
          onDelete={() => editor.dashboard.remove()}
          onClose={() => setDeleting(false)}
        />
      )}
    </>
  );
}
