import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { useDashboardEditor } from '../editor/DashboardEditor.tsx';
import { computeAutoTitle } from './computeAutoTitle.ts';

/** Keeps the title of the panel in the inspector in step with what it shows, until the user types one. */
export function usePanelAutoTitle() {
  const { t } = useTranslation('bills');
  const { currentPanel, setCurrentPanel } = useDashboardEditor();
  const accounts = useOwnAccounts().data?.data?.accountList ?? [];
  useEffect(() => {
    if (!currentPanel || currentPanel.titleAuto === false) return;
    const account = accounts.find(({ id }) => id === currentPanel.dataSource.accountId);
    const title = computeAutoTitle(t, account?.name ?? '', currentPanel.dataSource);
    if (title && title !== currentPanel.title) setCurrentPanel({ ...currentPanel, title, titleAuto: true });
  });
}
