/**
 * Stacks a region's name, or a dash without one, over the zone, or over the region's code when no
 * zone is given.
 */
interface RegionCellProps {
  regionName: string | undefined;
  regionCode: string | undefined;
  zone?: string | undefined;
}

export function RegionCell({ regionName, regionCode, zone }: RegionCellProps) {
  return (
    <span className="flex max-w-[130px] flex-col leading-4">
      <span className="truncate" title={regionName}>
        {regionName || '—'}
      </span>
      <span className="truncate text-[11px] text-muted-foreground">{zone || regionCode}</span>
    </span>
  );
}
