import type { ReactNode } from 'react';
import type { BillExportConfig } from '#page/api/BillExportService.ts';
import { ProviderLogo } from '#page/components/ProviderLogo.tsx';

/** "bucket/folder · region" */
const placeOf = ({ bucket, folderName, region }: BillExportConfig) => `${bucket}/${folderName ?? ''} · ${region}`;

interface ExportIdentityProps {
  exportItem: BillExportConfig;
  /** In place of where its files go. */
  second?: ReactNode;
  /** Follows the name. */
  mark?: ReactNode;
}

/** A configuration's provider, its name, and where its files go. */
export function ExportIdentity({ exportItem, second = placeOf(exportItem), mark }: ExportIdentityProps) {
  return (
    <span className="flex min-w-0 items-center gap-3">
      <ProviderLogo type={exportItem.provider} />
      <span className="min-w-0">
        <span className="flex items-center gap-2">
          <span className="truncate font-medium" title={exportItem.name}>
            {exportItem.name}
          </span>
          {mark}
        </span>
        <span
          className="block truncate text-[11px] leading-4 text-muted-foreground"
          title={typeof second === 'string' ? second : undefined}
        >
          {second}
        </span>
      </span>
    </span>
  );
}
