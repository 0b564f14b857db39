/*
 * Draws the row for the person working here, as one round button when the sidebar is collapsed and
 * as a name with a gear when it is expanded. Both forms take their texts from a single accountName
 * call, and every button calls onOpenSettings.
 */
import { Settings } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { userIdentity } from '#page/config/userIdentity.ts';
import { useAuth } from '../context/AuthContext.tsx';
import { useWorkspace } from '../context/WorkspaceContext.tsx';
import { accountName } from './accountName.ts';
import { useSidebar } from './SidebarContext.tsx';

/** Who works here. Both the name and the gear lead to the settings. */
export function UserRow({ onOpenSettings }: { onOpenSettings: () => void }) {
  // No namespace is given, so the keys below carry their own, as in 'settings:title'.
  const { t } = useTranslation();
  const { state } = useSidebar();
  const { user, isAuthenticated } = useAuth();
  const { activeWorkspace } = useWorkspace();
  // A user counts only with an active workspace and a session. Otherwise null is passed, the
  // machine's identity takes the place of the name, and the subtitle is empty.
  const { name, subtitle, initial } = accountName(activeWorkspace && isAuthenticated ? user : null, userIdentity, {
    unnamed: t('settings:account.user'),
    local: t('common:workspace.localBadge'),
  });
  // There is no room for the name here, so the tooltip carries it. An empty subtitle is filtered
  // out, so that no ' · ' hangs behind the name.
  if (state === 'collapsed') {
    return (
      <button
        type="button"
        aria-label={t('settings:title')}
        title={[name, subtitle].filter(Boolean).join(' · ')}
        className="my-2 grid size-8 place-items-center rounded-control hover:bg-selected"
        onClick={onOpenSettings}
      >
        <Avatar initial={initial} />
      </button>
    );
  }
  return (
    <div className="flex h-[52px] items-center gap-1">
      <button
        type="button"
        aria-label={name}
        className="flex h-10 min-w-0 flex-1 items-center gap-2.5 rounded-control px-2 text-left hover:bg-selected/60"
        onClick={onOpenSettings}
      >
        <Avatar initial={initial} />
        <span className="min-w-0">
          <span className="block truncate leading-4 font-medium">{name}</span>
          {subtitle && (
            <span className="block truncate text-[11px] leading-[15px] text-muted-on-shell">{subtitle}</span>
          )}
        </span>
      </button>
      <button
        type="button"
        aria-label={t('settings:title')}
        title={t('settings:title')}
        className="grid size-8 shrink-0 place-items-center rounded-control text-muted-on-shell hover:bg-selected hover:text-foreground"
        onClick={onOpenSettings}
      >
        <Settings aria-hidden className="size-4" />
      </button>
    </div>
  );
}

/** An initial, never the user's picture: its address lies outside the page's own origin. */
function Avatar({ initial }: { initial: string }) {
  // Hidden from assistive technology, since the button around it has a label of its own.
  return (
    <span
      aria-hidden
      className="grid size-[26px] shrink-0 place-items-center rounded-full bg-foreground/12 text-caption font-semibold"
    >
      {initial}
    </span>
  );
}
