import { Cloud, Copy, type LucideIcon, Network, Share2, TriangleAlert } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Badge } from '#page/components/Badge.tsx';
import { cn } from '#page/components/classNames.ts';
import { IconButton } from '#page/components/IconButton.tsx';
import { ProviderLogo, SIZE_CLASS } from '#page/components/ProviderLogo.tsx';
import { useCopy } from '#page/components/useCopy.ts';
import { useToast } from '#page/components/useToast.tsx';
import { type InvalidReason, scopeKindLabel } from './reportScopes.ts';

type Size = 'xs' | 'sm';

const KIND_ICONS = new Map<string, LucideIcon>([
  ['uBill', Network],
  ['aBillRbac', Share2],
  ['uBillRbac', Share2],
]);

/** What kind of thing a report covers, where there is no target to show. */
export function NfScopeBadge({ type, size }: { type: string; size: Size }) {
  const { t } = useTranslation('notification');
  const Icon = KIND_ICONS.get(type) ?? Cloud;
  return (
    <span className={cn('inline-flex min-w-0 items-center', size === 'xs' ? 'gap-1.5' : 'gap-3')}>
      <ScopeTile Icon={Icon} size={size} />
      <span className="truncate">{scopeKindLabel(t, type)}</span>
    </span>
  );
}

const REASON_TEXTS = { invalid: 'notificationInvalid', deleted: 'invalidBadge', revoked: 'revokedBadge' } as const;

export function InvalidBadge({ reason }: { reason: InvalidReason }) {
  const { t } = useTranslation('notification');
  return (
    <Badge variant="destructive">
      <TriangleAlert aria-hidden />
      {t(REASON_TEXTS[reason])}
    </Badge>
  );
}

export function SharedTag() {
  const { t } = useTranslation('notification');
  return (
    <Badge variant="secondary">
      <Share2 aria-hidden />
      {t('shared')}
    </Badge>
  );
}

function ScopeTile({ Icon, size }: { Icon: LucideIcon; size: Size }) {
  return (
    <span
      className={cn(
        'inline-flex shrink-0 items-center justify-center border border-border text-muted-on-shell',
        SIZE_CLASS[size],
      )}
    >
      <Icon aria-hidden className={size === 'xs' ? 'size-3' : 'size-3.5'} />
    </span>
  );
}

/** The mark of an account's provider, or a cloud where that is unknown. */
export const AccountAvatar = ({ type, size }: { type: string; size: Size }) =>
  type ? <ProviderLogo type={type} size={size} /> : <ScopeTile Icon={Cloud} size={size} />;

export function AllAccountsIcon({ size }: { size: Size }) {
  return (
    <span
      className={cn(
        'inline-flex shrink-0 items-center justify-center rounded-full bg-foreground/8 text-muted-on-shell',
        size === 'xs' ? 'size-5' : 'size-7',
      )}
    >
      <Cloud aria-hidden className="size-3.5" />
    </span>
  );
}

export function CopyIdButton({ id }: { id: string }) {
  const { t } = useTranslation('notification');
  const toast = useToast();
  const { copy } = useCopy();
  const copyId = async () => {
    if (await copy(id)) toast.success(t('copied'));
  };
  return (
    <IconButton label={t('copyId')} className="size-6 [&_svg]:size-3.5" onClick={() => void copyId()}>
      <Copy aria-hidden />
    </IconButton>
  );
}
