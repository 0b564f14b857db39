import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AccountPermission, PermissionAnswer } from '#page/api/AccountService.ts';
import { Badge, type BadgeVariant } from '#page/components/Badge.tsx';
import { Button } from '#page/components/Button.tsx';
import { cn } from '#page/components/classNames.ts';
import { FailureText } from '#page/components/FailureText.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#page/components/Tabs.tsx';
import { CopyButton } from './CopyButton.tsx';

interface AccountPermissionTableProps {
  permissions: readonly AccountPermission[];
  policyList: NonNullable<PermissionAnswer['policyList']>;
  loading?: boolean;
  error?: string | undefined;
  /** Offered after an error. */
  onRefresh?: () => unknown;
  /** Tells for each permission whether the credentials have it. */
  showEnabled?: boolean;
}

/** What a provider's credentials must be allowed to do, and policies that allow it. */
export function AccountPermissionTable({
  permissions,
  policyList,
  loading = false,
  error,
  onRefresh,
  showEnabled = false,
}: AccountPermissionTableProps) {
  const { t } = useTranslation('account');
  // The chosen tab stays while the table is on the screen, whatever comes in between.
  const [tab, setTab] = useState('list');
  if (loading) {
    return (
      <p aria-busy className="text-muted-foreground">
        {t('permissionTable.loading')}
      </p>
    );
  }
  if (error) {
    return (
      <div className="flex flex-col items-start gap-2.5">
        <FailureText>{error}</FailureText>
        {onRefresh && (
          <Button variant="outline" size="sm" onClick={() => void onRefresh()}>
            {t('permissionTable.retry')}
          </Button>
        )}
      </div>
    );
  }
  return (
    <Tabs value={tab} onValueChange={setTab}>
      <TabsList>
        <TabsTrigger value="list">{t('permissionTable.tabList')}</TabsTrigger>
        <TabsTrigger value="json">{t('permissionTable.jsonPermissions')}</TabsTrigger>
      </TabsList>
      <TabsContent value="list">
        {permissions.length === 0 ? (
          <p className="pt-3 text-muted-foreground">{t('permissionTable.empty')}</p>
        ) : (
          <PermissionRows permissions={permissions} showEnabled={showEnabled} />
        )}
      </TabsContent>
      <TabsContent value="json" className="pt-3">
        {policyList.length === 0 ? (
          <p className="text-muted-foreground">{t('permissionTable.noCustomPolicy')}</p>
        ) : (
          <div className="flex flex-col gap-3">
            {policyList.map(({ name, content }) => (
              <div key={name} className="overflow-hidden rounded-card border border-border">
                <div className="flex h-9 items-center justify-between gap-2 border-b border-rule pr-1.5 pl-3">
                  <span className="min-w-0 truncate font-mono text-caption" title={name}>
                    {name}
                  </span>
                  <CopyButton text={content} />
                </div>
                <pre className="max-h-80 overflow-y-auto px-3 py-2 font-mono text-[11px] leading-4 break-all whitespace-pre-wrap text-success select-text">
                  {content}
                </pre>
              </div>
            ))}
          </div>
        )}
      </TabsContent>
    </Tabs>
  );
}

const cell = 'border-t border-rule px-2 py-1.5 align-top first:pl-0 last:pr-0';
const header = 'h-8 px-2 text-left first:pl-0 last:pr-0';

function PermissionRows({
  permissions,
  showEnabled,
}: {
  permissions: readonly AccountPermission[];
  showEnabled: boolean;
}) {
  const { t } = useTranslation('account');
  const hasUsage = permissions.some(({ extra }) => extra?.usage);
  const rowsOfCode = Map.groupBy(permissions, ({ code }) => code);
  return (
    <div className="overflow-x-auto">
      <table className="w-full min-w-100 table-fixed border-separate border-spacing-0">
        <thead className="text-[11px] leading-4 font-medium tracking-[0.04em] text-muted-foreground uppercase">
          <tr>
            <th className={header}>{t('permissionTable.colApi')}</th>
            {hasUsage && <th className={cn(header, 'w-[36%]')}>{t('permissionTable.colUsage')}</th>}
            <th className={cn(header, 'w-[17%]')}>{t('permissionTable.colType')}</th>
            {showEnabled && <th className={cn(header, 'w-20 text-center')}>{t('permissionTable.colEnabled')}</th>}
          </tr>
        </thead>
        <tbody>
          {permissions.map((permission, place) => {
            const { code, api, type, enabled, extra } = permission;
            const isShared = (rowsOfCode.get(code)?.length ?? 0) > 1;
            return (
              // A list of the engine's, shown as it comes: rows may repeat.
              <tr key={place}>
                <td className={cell}>
                  <ApiName permission={permission} />
                  {isShared && api?.name && api.name !== code && (
                    <div className="text-caption text-muted-foreground wrap-anywhere">{api.name}</div>
                  )}
                </td>
                {hasUsage && (
                  <td className={cn(cell, 'wrap-break-word hyphens-auto')}>
                    {extra?.usage ? t(`permissionTable.usage.${extra.usage}`, { defaultValue: '—' }) : '—'}
                    {extra?.usageWhen && (
                      <div className="text-caption text-muted-foreground">
                        {t(`permissionTable.usageWhen.${extra.usageWhen}`, { defaultValue: '—' })}
                      </div>
                    )}
                  </td>
                )}
                <td className={cell}>
                  <TypeTag type={type} />
                </td>
                {showEnabled && (
                  <td className={cn(cell, 'text-center font-semibold', enabled ? 'text-success' : 'text-destructive')}>
                    {enabled ? '✓' : '✗'}
                  </td>
                )}
              </tr>
            );
          })}
        </tbody>
      </table>
    </div>
  );
}

function ApiName({ permission: { code, api } }: { permission: AccountPermission }) {
  const name = code || api?.name;
  const look = 'font-mono text-[11px] leading-4 wrap-anywhere select-text';
  if (!api?.docs) return <span className={look}>{name}</span>;
  return (
    <a href={api.docs} target="_blank" rel="noreferrer" className={cn(look, 'text-brand hover:underline')}>
      {name}
    </a>
  );
}

const TYPE_LOOKS: Record<string, BadgeVariant> = { READ: 'success', WRITE: 'warning' };

/** How a permission touches the cloud account. */
function TypeTag({ type }: { type?: string }) {
  return <Badge variant={TYPE_LOOKS[type ?? ''] ?? 'secondary'}>{type || '—'}</Badge>;
}
