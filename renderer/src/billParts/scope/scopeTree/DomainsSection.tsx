/*
 * Gives each own organisation a tree row, and offers a notice with a link to the allocation page
 * for users who have none. The caller chooses between the two, as an empty list renders nothing
 * here.
 */
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { Domain } from '#page/api/organisationCalls.ts';
import { buttonVariants } from '#page/components/Button.tsx';
import { BillsDomainTree } from './BillsDomainTree.tsx';

/** The user's own organisations. */
export function DomainsSection({ domains, search }: { domains: readonly Domain[]; search: string }) {
  // The search goes to each tree, which hides itself. The length is therefore that of all
  // organisations, and a search that leaves only one doesn't count as having one.
  return domains.map(domain => (
    <BillsDomainTree key={domain.id} domain={domain} search={search} startExpanded={domains.length === 1} />
  ));
}

export function NoDomains() {
  const { t } = useTranslation('bills');
  return (
    <div className="mb-1 rounded-card border border-dashed border-border px-3 py-3 text-caption">
      <p className="font-medium">{t('empty.noDomains')}</p>
      <p className="mt-0.5 text-muted-foreground">{t('empty.createDomainHint')}</p>
      <Link to="/allocation" className={buttonVariants({ variant: 'outline', size: 'sm', className: 'mt-2' })}>
        {t('empty.goToAllocation')}
      </Link>
    </div>
  );
}
