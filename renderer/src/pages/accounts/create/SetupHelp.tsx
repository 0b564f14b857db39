import { ArrowUpRight, BookOpen } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { AccountService } from '#page/api/AccountService.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { useAsyncData } from '#page/api/useAsyncData.ts';
import { providerName } from '#page/config/providers.ts';
import { AccountPermissionTable } from '../parts/AccountPermissionTable.tsx';
import { guidesIndexUrl, websiteGuideUrl } from '../parts/websiteGuideUrl.ts';

/** Where to find a provider's credentials, and what they must be allowed to do. */
export function SetupHelp({ type }: { type: string }) {
  const { t, i18n } = useTranslation('account');
  const { data, loading, error, refresh } = useAsyncData(() => AccountService.listAccountPermissions(type), [type]);
  const permissions = data?.data?.permissions ?? [];
  return (
    <aside className="flex min-w-0 flex-col gap-3">
      <a
        href={websiteGuideUrl(type, i18n.language) ?? guidesIndexUrl(i18n.language)}
        target="_blank"
        rel="noreferrer"
        className="flex min-h-10 items-center gap-2 rounded-card border border-border bg-card px-4 py-2 font-medium transition-colors duration-150 hover:bg-accent"
      >
        <BookOpen aria-hidden className="size-4 shrink-0 text-muted-foreground" />
        <span className="min-w-0 flex-1">{`${t('newPage.guideTitle')} · ${providerName(type)}`}</span>
        <ArrowUpRight aria-hidden className="size-4 shrink-0 text-muted-foreground" />
      </a>
      <section className="rounded-card border border-border bg-card">
        <div className="flex min-h-10 items-center gap-2.5 border-b border-rule px-4 py-2">
          <ProviderLogo type={type} size="xs" />
          <h2 className="min-w-0 flex-1 truncate text-title font-semibold">{t('newPage.permissionsTitle')}</h2>
          {!loading && !error && (
            <span className="tnum text-caption text-muted-foreground">
              {t('newPage.permissionCount', { count: permissions.length })}
            </span>
          )}
        </div>
        <div className="flex flex-col gap-2 px-4 pt-3 pb-4">
          <p className="text-caption text-muted-foreground">{t('addModal.subtitleGuide')}</p>
          <AccountPermissionTable
            permissions={permissions}
            policyList={data?.data?.policyList ?? []}
            loading={loading}
            error={error ?? undefined}
            onRefresh={refresh}
          />
        </div>
      </section>
    </aside>
  );
}
