import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import type { SelectOption } from '#page/components/Select.tsx';

/** An account as a select offers it. */
export const accountOption = ({ id, name, type }: { id: string; name: string; type: string }): SelectOption => ({
  value: id,
  label: (
    <span className="flex min-w-0 items-center gap-2">
      <ProviderLogo type={type} size="xs" />
      <span className="truncate">{name || id}</span>
    </span>
  ),
});
