import { ArrowRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { LOCAL_WORKSPACE_ID } from '#common/workspaceRules.ts';
import { useShellBreadcrumb } from '#page/app/context/Breadcrumbs.tsx';
import { useTabMeta } from '#page/app/context/useTabMeta.ts';
import { useWorkspace } from '#page/app/context/WorkspaceContext.tsx';
import { Button } from '#page/components/Button.tsx';
import { useToast } from '#page/components/useToast.tsx';

export function WorkspacesPage() {
  const { t } = useTranslation('common');
  const { switchTo } = useWorkspace();
  const toast = useToast();
  const title = t('workspace.pageTitle');
  useShellBreadcrumb([title]);
  useTabMeta({ title, kind: title, fields: [] });
  const enter = () => switchTo(LOCAL_WORKSPACE_ID).catch(() => toast.error(t('workspace.launcher.enterFailed')));
  return (
    <div className="grid flex-1 place-items-center">
      <Button onClick={() => void enter()}>
        {t('workspace.local')}
        <ArrowRight aria-hidden />
      </Button>
    </div>
  );
}
