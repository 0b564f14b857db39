/*
 * Draws a shared account or a shared cost centre as a card of the same layout. The two exported
 * components translate their kind of target into common card props, with the owner worked out by
 * one helper. Only accounts pass a filter; where it has conditions, the card offers a button that
 * opens them in a dialog.
 */
import { ChevronRight, Layers } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SharedAccountTarget, SharedUnitTarget } from '#page/api/SharingService.ts';
import { Badge, badgeVariants } from '#page/components/Badge.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { type FilterCondition, summarizeFilter } from '#page/api/summarizeFilter.ts';
import { SharedScopeDialog } from './SharedScopeDialog.tsx';

/**
 * The name falls back to the account id, which is also shown below it. summarizeFilter gives null
 * for an account shared in full, and then the card has no button for partial data.
 */
export function AccountCard({ account }: { account: SharedAccountTarget }) {
  const { t } = useTranslation('sharing');
  return (
    <Card
      mark={<ProviderLogo type={account.accountType} />}
      name={account.accountName || account.accountId}
      code={<span className="font-mono">{account.accountId}</span>}
      kind={t('accounts')}
      extra={account.currency}
      filter={summarizeFilter(account.attributes)}
      {...ownerOf(account)}
    />
  );
}

/** A cost centre, or the organisation with all of its own. */
export function UnitCard({ unit }: { unit: SharedUnitTarget }) {
  const { t } = useTranslation('sharing');
  // A target without an id of its own stands for the whole organisation. It then takes the
  // organisation's name and drops the description; a single cost centre is called by its name or
  // id and mentions its organisation in a badge.
  const isWhole = !unit.id;
  return (
    <Card
      mark={
        <span className="flex size-7 shrink-0 items-center justify-center rounded-control bg-foreground/6 text-muted-foreground">
          <Layers aria-hidden className="size-4" />
        </span>
      }
      name={isWhole ? unit.domainName : unit.name || unit.id}
      code={isWhole ? undefined : unit.desc}
      kind={t('units')}
      extra={isWhole ? t('wholeDomain') : `${t('domain')} · ${unit.domainName}`}
      {...ownerOf(unit)}
    />
  );
}

/**
 * The email is passed separately only when a name already stands as the owner. With an email
 * alone, `owner` is that email and `ownerEmail` is undefined, so it is not shown twice; with
 * neither, the owner is a dash.
 */
const ownerOf = ({ adminName, adminEmail }: SharedAccountTarget | SharedUnitTarget) => ({
  owner: adminName || adminEmail || '—',
  ownerEmail: adminName ? adminEmail : undefined,
});

interface CardProps {
  mark: ReactNode;
  name: string;
  code?: ReactNode;
  kind: string;
  extra?: string | undefined;
  owner: string;
  ownerEmail?: string | undefined;
  /**
   * Null and undefined both mean that no conditions are to be shown.
   */
  filter?: FilterCondition[] | null;
}

/**
 * The line for `code` has a fixed height, so a card without one keeps the same spacing as its
 * neighbours.
 */
function Card({ mark, name, code, kind, extra, owner, ownerEmail, filter }: CardProps) {
  const { t } = useTranslation('sharing');
  // Each card remembers for itself whether its dialog is open. The dialog is mounted only while
  // this is true, and closing it sets it back.
  const [filterShown, setFilterShown] = useState(false);
  // With both known, the line reads as owner label, name, a dot and the email; without a separate
  // email it ends after the owner. The line may be cut, so its title gives the email, or else the
  // owner.
  const from = `${t('owner')} ${owner}${ownerEmail ? ` · ${ownerEmail}` : ''}`;
  return (
    <article className="flex flex-col rounded-card border border-border bg-card px-4 pt-3.5 pb-2.5">
      <div className="mb-3 flex min-w-0 flex-1 gap-3">
        {mark}
        <div className="min-w-0 flex-1">
          <div className="flex min-w-0 items-center gap-2">
            <h3 className="truncate font-semibold" title={name}>
              {name}
            </h3>
            <Badge variant="outline">{t('readOnly')}</Badge>
          </div>
          <div className="h-4 truncate text-[11px] leading-4 text-muted-on-shell">{code}</div>
          <div className="mt-2.5 flex min-w-0 flex-wrap gap-1.5">
            <Badge variant="secondary">{kind}</Badge>
            {extra && (
              <Badge variant="secondary">
                <span className="truncate">{extra}</span>
              </Badge>
            )}
            {filter && (
              <button type="button" className={badgeVariants({ variant: 'info' })} onClick={() => setFilterShown(true)}>
                {t('partialData')}
                <ChevronRight aria-hidden />
              </button>
            )}
          </div>
        </div>
      </div>
      <div className="truncate border-t border-rule pt-2 text-caption text-muted-on-shell" title={ownerEmail ?? owner}>
        {from}
      </div>
      {filter && filterShown && (
        <SharedScopeDialog name={name} conditions={filter} onClose={() => setFilterShown(false)} />
      )}
    </article>
  );
}
