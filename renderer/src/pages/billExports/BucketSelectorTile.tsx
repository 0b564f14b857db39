import { Check, ChevronsUpDown } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import type { ProvAccount } from '#common/accountRecords.ts';
import type { BillExportConfig } from '#page/api/BillExportService.ts';
import { BucketIcon } from '#page/components/BucketIcon.tsx';
import { cn } from '#page/components/classNames.ts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#page/components/DropdownMenu.tsx';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';
import { ExportIdentity } from './ExportIdentity.tsx';

interface BucketSelectorTileProps {
  account: ProvAccount;
  /** The account's own, in the engine's order. */
  exports: readonly BillExportConfig[];
  selected: BillExportConfig | undefined;
  loading: boolean;
  onSelect: (exportId: string) => void;
}

/** Names the selected bucket and offers the others. */
export function BucketSelectorTile({ account, exports, selected, loading, onSelect }: BucketSelectorTileProps) {
  const { t } = useTranslation('bills');
  const title = selected?.name ?? t(loading ? 'loading' : 'billExport.noConfigs');
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        disabled={exports.length === 0}
        className="flex min-w-0 items-center gap-3 rounded-card border border-border bg-card px-4 py-3 text-left transition-colors duration-150 enabled:hover:bg-accent/55 data-[state=open]:bg-accent/55"
      >
        <ProviderLogo type={selected?.provider ?? account.type} size="base" />
        <span className="flex min-w-0 flex-1 flex-col gap-1">
          <span className="flex items-center gap-1.5 text-caption text-muted-foreground">
            <BucketIcon className="size-3.5 shrink-0" />
            {t('billExport.bucket')}
          </span>
          <span className={cn('truncate', selected ? 'font-semibold' : 'text-muted-foreground')} title={title}>
            {title}
          </span>
        </span>
        {exports.length > 0 && <ChevronsUpDown aria-hidden className="size-4 shrink-0 text-muted-foreground" />}
      </DropdownMenuTrigger>
      <DropdownMenuContent
        align="start"
        className="w-[calc(var(--radix-dropdown-menu-trigger-width)/var(--page-zoom,1))] min-w-60"
      >
        {exports.map(config => (
          <DropdownMenuItem
            key={config.id}
            className={cn('py-1.5', config === selected && 'bg-selected')}
            onSelect={() => onSelect(config.id)}
          >
            <span className="min-w-0 flex-1">
              <ExportIdentity exportItem={config} second={`${config.bucket} · ${config.region}`} />
            </span>
            {config === selected && <Check aria-hidden className="text-brand" />}
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
