import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useDashboardEditor } from '../editor/DashboardEditor.tsx';
import { usePanelAccounts } from '../sources/usePanelAccounts.ts';
import { computeAutoTitle } from './computeAutoTitle.ts';

/** Keeps the title of the panel in the inspector in step with what it shows, until the user types one. */
export function usePanelAutoTitle() {
  const { t } = useTranslation('bills');
  const { currentPanel, setCurrentPanel } = useDashboardEditor();
  const { entries } = usePanelAccounts();
  useEffect(() => {
    if (!currentPanel || currentPanel.titleAuto === false) return;
    const { accountId } = currentPanel.dataSource;
    const name = entries.find(({ account }) => account.id === accountId)?.account.name ?? '';
    const title = computeAutoTitle(t, name, currentPanel.dataSource);
    if (title && title !== currentPanel.title) setCurrentPanel({ ...currentPanel, title, titleAuto: true });
  });
}
