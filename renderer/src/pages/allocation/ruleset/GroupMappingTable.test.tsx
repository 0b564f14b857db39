import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { GrantContext } from '#page/api/GrantContext.tsx';
import { GroupMappingTable } from './GroupMappingTable.tsx';

test.each([
  { whose: 'of one’s own are all listed, also one that has no name', isShared: false, rows: 2 },
  { whose: 'in what others share leave out what they bear, which isn’t named', isShared: true, rows: 1 },
])('groups $whose', ({ isShared, rows }) => {
  const nobody = { exist: true, unitMappingList: [], groupRowMappingList: [] };
  const groups = [
    { ...nobody, groupKey: 'web' },
    { ...nobody, groupKey: '' },
  ];
  render(
    <GrantContext value={{ isShared }}>
      <GroupMappingTable groups={groups} />
    </GrantContext>,
  );
  expect(screen.getAllByRole('row')).toHaveLength(1 + rows);
});
