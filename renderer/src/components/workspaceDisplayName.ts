import type { TFunction } from 'i18next';
import type { Workspace } from '#bridge/workspace.ts';
import { LOCAL_WORKSPACE_ID } from '#common/workspaceRules.ts';

/** The local workspace goes by one name in each language, whatever is stored. */
export function workspaceDisplayName(workspace: Pick<Workspace, 'id' | 'name'>, t: TFunction): string {
  return workspace.id === LOCAL_WORKSPACE_ID ? t('common:workspace.localBadge') : workspace.name;
}
