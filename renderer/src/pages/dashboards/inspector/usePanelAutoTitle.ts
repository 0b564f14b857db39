import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type DashboardPanel, UNNAMED_PANEL } from '../DashboardPanel.ts';
import { useDashboardEditor } from '../editor/DashboardEditor.tsx';
import { usePanelAccounts } from '../sources/usePanelAccounts.ts';
import { computeAutoTitle } from './computeAutoTitle.ts';

/** Keeps the title of the panel in the inspector in step with what it shows, until the user types one. */
export function usePanelAutoTitle() {
  const { t } = useTranslation('bills');
  const { currentPanel, followCurrentPanel } = useDashboardEditor();
  const { entries } = usePanelAccounts();
  const [opened] = useState(currentPanel);
  useEffect(() => {
    if (!currentPanel || currentPanel.titleAuto === false) return;
    const titleOf = ({ dataSource }: DashboardPanel) => {
      const name = entries.find(({ account }) => account.id === dataSource.accountId)?.account.name ?? '';
      return computeAutoTitle(t, name, dataSource);
    };
    // It may have been named in another language: to look at a panel isn't to rename it for everybody.
    const isNamed = opened && opened.title !== UNNAMED_PANEL && titleOf(opened) === titleOf(currentPanel);
    const title = isNamed ? opened.title : titleOf(currentPanel);
    if (title && title !== currentPanel.title) followCurrentPanel({ ...currentPanel, title, titleAuto: true });
  });
}
