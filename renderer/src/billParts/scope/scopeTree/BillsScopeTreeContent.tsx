/*
 * Holds the search field and, in a scroller of its own below it, all scopes the user owns or gets
 * from others. `Scopes` reads organisations, accounts and shared targets, and shows a skeleton
 * until the first two and the tree that starts unfolded are there. The typed text goes down as it
 * is to the organisations and shared scopes, which normalise it themselves, while the own accounts
 * get it normalised. Each read has its own error and retry, so one that fails doesn't take the
 * others with it.
 */
import { Search } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation } from 'react-router';
import type { Domain } from '#page/api/organisationCalls.ts';
import type { SharedTargets as Targets } from '#page/api/SharingService.ts';
import { Input } from '#page/components/Input.tsx';
import { normalizeSearchQuery } from '#page/components/normalizeSearchQuery.ts';
import { useOwnDomains } from '#page/api/useOwnDomains.ts';
import { useOwnAccounts } from '#page/api/useOwnAccounts.ts';
import { useSharedTargets } from '#page/api/useSharedTargets.ts';
import { useUnitTree } from '#page/api/useUnitTree.ts';
import { segmentAfter } from '#page/components/scopePaths.ts';
import { AccountsSection } from './AccountsSection.tsx';
import { DomainsSection, NoDomains } from './DomainsSection.tsx';
import { SectionHeader } from './SectionHeader.tsx';
import { SharedTargets } from './SharedTargets.tsx';
import { TreeLoading } from '#page/components/tree/TreeLoading.tsx';
import { TreeReadError } from '#page/components/tree/TreeReadError.tsx';

/** Everything whose bill the user can open. */
export function BillsScopeTreeContent() {
  const { t } = useTranslation('bills');
  const [search, setSearch] = useState('');
  return (
    <>
      <div className="relative shrink-0 px-3 pt-3 pb-2">
        <Search aria-hidden className="pointer-events-none absolute top-5 left-6 size-4 text-muted-foreground" />
        <Input
          value={search}
          placeholder={t('scopeTree.search')}
          aria-label={t('scopeTree.search')}
          className="h-8 bg-card pl-9"
          onChange={event => setSearch(event.target.value)}
        />
      </div>
      <div data-scope-scroller="" className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
        <div className="relative pb-3">
          <Scopes search={search} />
        </div>
      </div>
    </>
  );
}

function Scopes({ search }: { search: string }) {
  const { t } = useTranslation('bills');
  const domains = useOwnDomains();
  const accounts = useOwnAccounts();
  // Not waited for below: shared scopes stand under the own ones, so when they arrive late they
  // push nothing away.
  const shared = useSharedTargets();
  // Needs the organisations first, so it begins to read only once they have arrived.
  const firstTree = useFirstTree(domains.data);
  const query = normalizeSearchQuery(search);
  // All come together: none may move away from under the pointer because others come above it.
  if (domains.loading || accounts.loading || firstTree.loading) {
    return (
      <Section title={t('scope.managedByMe')}>
        <TreeLoading rows={6} />
      </Section>
    );
  }
  // An error shows only when there is no data from before. `NoDomains` needs a list that is really
  // empty, so a failed read isn't taken for having no organisation. During a search the line about
  // no results is in the page throughout, and CSS hides it as long as the group holds a link or a
  // pending marker.
  return (
    <>
      <Section title={t('scope.managedByMe')}>
        <div className="group/found">
          {!domains.data && domains.error && <TreeReadError error={domains.error} onRetry={domains.refresh} />}
          {domains.data?.length === 0 && <NoDomains />}
          <DomainsSection domains={domains.data ?? []} search={search} />
          {!accounts.data && accounts.error && <TreeReadError error={accounts.error} onRetry={accounts.refresh} />}
          <AccountsSection accounts={accounts.data?.data?.accountList ?? []} query={query} />
          {/* What a search finds in the cost centres only their rows know. */}
          {query && (
            <p className="px-1 py-2 text-muted-foreground group-has-[a,[data-scope-pending]]/found:hidden">
              {t('scopeTree.noResults')}
            </p>
          )}
        </div>
      </Section>
      <SharedScopes read={shared} search={search} />
    </>
  );
}

/** The cost centres of the organisation that is unfolded from the start, if one is. */
function useFirstTree(domains: readonly Domain[] | null) {
  const { pathname } = useLocation();
  // Taken from the address once, at mount. If it followed the address, opening another
  // organisation could start another first read and put the skeleton over the whole tree again.
  const [shown] = useState(() => segmentAfter(pathname, 'domain'));
  // Mirrors which row starts unfolded: a sole organisation does in any case, otherwise the one in
  // the address. With organisations 3 and 4 and `/bills/domain/4` it is 4; with neither in the
  // address it is none.
  const first = domains?.length === 1 ? domains[0] : domains?.find(({ id }) => id === shown);
  // Called even without an organisation, as a hook can't be skipped; the last argument then holds
  // the read back.
  return useUnitTree(first?.id ?? '', '', first !== undefined);
}

/**
 * Missing targets, missing lists and empty lists all count as nothing shared.
 */
const hasAny = (targets: Targets | null | undefined) =>
  Boolean(targets?.sharedAccounts?.length || targets?.sharedUnits?.length);

interface SharedScopesProps {
  read: ReturnType<typeof useSharedTargets>;
  search: string;
}

/**
 * Puts what is shared with the user before what is shared with their teams. It shows nothing while
 * the read is under way or when nothing is shared, so no heading stands there without a reason.
 */
function SharedScopes({ read: { data, error, refresh }, search }: SharedScopesProps) {
  const { t } = useTranslation('bills');
  const own = data?.data?.userTargets;
  // Teams without any target are left out, and with the last of them the section's heading.
  const teams = (data?.data?.teamTargetsList ?? []).filter(hasAny);
  return (
    <>
      {!data && error && (
        <Section title={t('scope.sharedWithMe')} ruled>
          <TreeReadError error={error} onRetry={refresh} />
        </Section>
      )}
      {hasAny(own) && (
        <Section title={t('scope.sharedWithMe')} ruled>
          <SharedTargets accounts={own?.sharedAccounts} units={own?.sharedUnits} search={search} />
        </Section>
      )}
      {teams.length > 0 && (
        <Section title={t('scope.myTeam')} ruled>
          {teams.map(({ teamId, teamName, sharedAccounts, sharedUnits }) => (
            <div key={teamId}>
              <SectionHeader>{teamName}</SectionHeader>
              <SharedTargets accounts={sharedAccounts} units={sharedUnits} search={search} />
            </div>
          ))}
        </Section>
      )}
    </>
  );
}

/**
 * `ruled` draws a line above the section, to part it from the one before.
 */
function Section({ title, ruled = false, children }: { title: string; ruled?: boolean; children: ReactNode }) {
  return (
    <section className={ruled ? 'mt-2.5 border-t border-border px-3 pt-2.5' : 'px-3 pt-1'}>
      <SectionHeader>{title}</SectionHeader>
      {children}
    </section>
  );
}
