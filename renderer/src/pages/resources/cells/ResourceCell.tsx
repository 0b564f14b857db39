/*
 * Lays out a resource's logo, title and account name on one line, with a smaller line below it.
 * Everything but the title can be absent or switched off, and long texts are truncated with the
 * full text in their tooltip.
 */
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';

interface ResourceCellProps {
  provider: string;
  title: string;
  /**
   * Follows the title after a dot; left out when empty.
   */
  accountName?: string | undefined;
  /** Under the title, usually the provider's id. */
  sub?: string | undefined;
  /** In pixels. */
  maxWidth?: number;
  showProviderIcon?: boolean;
}

/** Which resource a row is about. */
export function ResourceCell({
  provider,
  title,
  accountName,
  sub,
  maxWidth = 240,
  showProviderIcon = true,
}: ResourceCellProps) {
  // maxWidth limits the title and the line below it separately. The account name has its own limit
  // of 110 pixels, so the first line can grow wider than maxWidth.
  return (
    <span className="flex min-w-0 items-center gap-2.5">
      {showProviderIcon && <ProviderLogo type={provider} size="xs" />}
      <span className="flex min-w-0 flex-col leading-4">
        <span className="flex min-w-0 items-baseline">
          <span className="truncate font-medium" style={{ maxWidth }} title={title}>
            {title}
          </span>
          {accountName && (
            <span className="max-w-[110px] truncate text-[11px] text-muted-foreground" title={accountName}>
              {`\u00a0· ${accountName}`}
            </span>
          )}
        </span>
        {sub && (
          <span className="truncate text-[11px] text-muted-foreground" style={{ maxWidth }} title={sub}>
            {sub}
          </span>
        )}
      </span>
    </span>
  );
}
