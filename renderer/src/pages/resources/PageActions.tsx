/*
 * Draws the buttons for the whole inventory: one for each panel, then the sync button. The panels
 * are not opened here; `onOpen` tells the owner which one was asked for. `quiet` takes precedence
 * over `compact`, and either one reduces the sync button to its icon.
 */
import { CalendarClock, Settings } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { Button } from '#page/components/Button.tsx';
import { RowButton } from '#page/components/table/RowButton.tsx';
import { SyncResourceButton } from '#page/pages/sync/index.ts';

export type ResourcePanel = 'settings' | 'reports';

interface PageActionsProps {
  onOpen: (panel: ResourcePanel) => void;
  /** Quiet squares in a card of key figures. */
  quiet?: boolean;
  /** Icons alone. */
  compact?: boolean;
}

/**
 * `as const` keeps each `panel` a literal, so that it fits `ResourcePanel` when it is passed to
 * `onOpen`.
 */
const PANELS = [
  { panel: 'settings', labelKey: 'resource:syncSettings.title', Icon: Settings },
  { panel: 'reports', labelKey: 'resource:nf.title', Icon: CalendarClock },
] as const;

/**
 * One shared array, so the sync button gets the same reference on each render while there are no
 * accounts to pass.
 */
const NO_ACCOUNTS: readonly ProvAccount[] = [];

/** What can be done about the whole inventory. */
export function PageActions({ onOpen, quiet = false, compact = false }: PageActionsProps) {
  const { t } = useTranslation('resource');
  // Until the accounts have loaded, or when the answer has no list, the sync button gets an empty
  // one.
  const accounts = useOwnAccounts().data?.data?.accountList ?? NO_ACCOUNTS;
  return (
    <>
      {PANELS.map(({ panel, labelKey, Icon }) =>
        quiet ? (
          <RowButton key={panel} icon={Icon} label={t(labelKey)} delay={200} onClick={() => onOpen(panel)} />
        ) : (
          <Button
            key={panel}
            variant="ghost"
            size={compact ? 'icon' : 'default'}
            aria-label={t(labelKey)}
            title={compact ? t(labelKey) : undefined}
            onClick={() => onOpen(panel)}
          >
            <Icon aria-hidden />
            {!compact && t(labelKey)}
          </Button>
        ),
      )}
      <SyncResourceButton accounts={accounts} quiet={quiet} iconOnly={quiet || compact} />
    </>
  );
}
