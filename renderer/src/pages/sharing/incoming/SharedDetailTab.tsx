/*
 * Shows who granted access to the account in the current route, along with the account and grant
 * ids. The grant context decides whether the account is shared at all; if so, the grant's id is
 * used to fetch the details of its owner. An account of the user's own gets a panel that says so
 * instead.
 */
import { Share2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useParams } from 'react-router';
import { useGrant } from '#page/api/GrantContext.tsx';
import { SharingService } from '#page/api/SharingService.ts';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { Badge } from '#page/components/Badge.tsx';
import { FailureText } from '#page/components/FailureText.tsx';
import { LoadingState } from '#page/components/LoadingState.tsx';
import { StatePanel } from '#page/components/StatePanel.tsx';

/** Who shared the account whose bill is shown. */
export function SharedDetailTab() {
  const { t } = useTranslation('sharing');
  // The account id shown below comes from the route, not from the fetched grant.
  const { accountId } = useParams();
  // An account that is not shared may have no grant id; the empty default keeps the type a string
  // for the request and the row below.
  const { rbacAccessId = '', isShared } = useGrant();
  // The grant id is a dependency, so moving to another shared account reads anew. `enabled`
  // follows `isShared`, since there is no grant to ask about otherwise.
  const { data, loading, error } = useAsyncData(() => SharingService.getSharedAccess(rbacAccessId), [rbacAccessId], {
    name: ['sharing', 'access'],
    enabled: isShared,
  });
  // Must stay below the hooks: React needs the same hooks in the same order on each render, also
  // when `isShared` changes.
  if (!isShared) return <StatePanel title={t('detail.ownedTitle')} description={t('detail.ownedHint')} />;

  // Either field may be missing. The card shows the name, else the email, else a dash, and keeps
  // the email on its second line.
  const { adminName, adminEmail } = data?.data?.sharedAccess ?? {};
  // An error hides the card even if data is present, so no owner stands next to a failure message.
  // The heading stays in all of these states.
  return (
    <div className="mx-auto flex w-full max-w-[900px] flex-col gap-3 py-2">
      <div>
        <h2 className="text-lg leading-6 font-semibold tracking-[-0.01em]">{t('detail.title')}</h2>
        <p className="mt-0.5 text-muted-on-shell">{t('detail.subtitle')}</p>
      </div>
      {loading && <LoadingState label={t('loading')} />}
      {error && <FailureText>{error}</FailureText>}
      {data && !error && (
        <section className="rounded-card border border-border bg-card">
          <div className="flex items-center gap-3 px-4 py-3.5">
            <span className="flex size-9 shrink-0 items-center justify-center rounded-card bg-foreground/6 text-muted-foreground">
              <Share2 aria-hidden className="size-4" />
            </span>
            <div className="min-w-0 flex-1">
              <div className="truncate font-semibold">{adminName || adminEmail || '—'}</div>
              <div className="truncate text-caption text-muted-foreground">{adminEmail}</div>
            </div>
            <Badge variant="outline">{t('readOnly')}</Badge>
          </div>
          <dl className="border-t border-rule px-4 py-1.5">
            <Row label={t('detail.account')} value={accountId || '—'} />
            <Row label={t('detail.grantId')} value={rbacAccessId || '—'} mono />
          </dl>
        </section>
      )}
    </div>
  );
}

/**
 * `mono` is meant for ids. Long values are cut, so the title carries the whole text, and the value
 * can be selected for copying.
 */
function Row({ label, value, mono = false }: { label: string; value: string; mono?: boolean }) {
  return (
    <div className="flex items-center justify-between gap-6 py-1.5">
      <dt className="shrink-0 text-muted-foreground">{label}</dt>
      <dd className={mono ? 'truncate font-mono text-caption select-text' : 'truncate select-text'} title={value}>
        {value}
      </dd>
    </div>
  );
}
