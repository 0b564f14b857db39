/*
 * Builds the column definitions for a table of grants: target, type, scope, optionally the source,
 * then id and actions. The accessors give plain values taken from a row, while most cells hand the
 * whole row to a component that draws it.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { type TableColumnDef, tableColumns } from '#page/components/table/useTableModel.ts';
import { GrantActions } from './GrantActions.tsx';
import { ScopeBadge, SourceBadge, TypeBadge } from './grantBadges.tsx';
import { type GrantRow, isNarrowed } from './GrantRow.ts';
import { TargetCell } from './TargetCell.tsx';

/**
 * Made once outside the hook, since it depends only on the row type.
 */
const column = tableColumns<GrantRow>();

export function useGrantColumns(showSource: boolean): TableColumnDef<GrantRow>[] {
  const { t } = useTranslation('sharing');
  // The definitions keep their identity between renders until the translation function or
  // `showSource` changes.
  return useMemo(() => {
    // Built in any case but put in the list only when `showSource` is set. Its value is the text
    // for the source: a team grant whose team name is unknown falls back to the general word for a
    // team.
    const source = column.accessor(
      ({ source, teamName }) => (source === 'team' ? teamName || t('sourceTeam') : t('sourceDirect')),
      { id: 'source', header: t('source'), size: 200, cell: ({ row }) => <SourceBadge row={row.original} /> },
    );
    return [
      column.accessor(({ targetName, targetId }) => targetName || targetId, {
        id: 'target',
        header: t('accessTarget'),
        meta: { headerClassName: 'pl-4', cellClassName: 'pl-4' },
        cell: ({ row }) => <TargetCell row={row.original} />,
      }),
      column.accessor('targetType', {
        id: 'type',
        header: t('accessType'),
        size: 128,
        cell: ({ row }) => <TypeBadge row={row.original} />,
      }),
      column.accessor(row => Number(isNarrowed(row)), {
        id: 'scope',
        header: t('accessScope'),
        size: 112,
        sortDescFirst: false,
        // The value behind the badge is 0 for a whole target and 1 for a narrowed one. With
        // `sortDescFirst` off, the first sort is ascending and puts whole targets on top.
        cell: ({ row }) => <ScopeBadge row={row.original} />,
      }),
      ...(showSource ? [source] : []),
      column.accessor('id', {
        id: 'grantId',
        header: t('grantId'),
        size: 172,
        // The id is cut to the column's width, so the title holds it in full.
        cell: ({ getValue }) => (
          <span className="block truncate font-mono text-caption text-muted-on-shell" title={getValue()}>
            {getValue()}
          </span>
        ),
      }),
      column.display({
        id: 'actions',
        header: t('accessActions'),
        size: 72,
        meta: { align: 'right', headerClassName: 'last:pr-4', cellClassName: 'pr-3' },
        // A display column has no value of its own; the actions work on the whole row.
        cell: ({ row }) => <GrantActions row={row.original} />,
      }),
    ];
  }, [t, showSource]);
}
