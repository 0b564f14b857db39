/*
 * Renders the tooltip inside a span from 2026-09-15 to 2027-01-05 and looks for its heading. The
 * months cut at either end are called by their days; a whole month and a label that isn't a month
 * stay as they are.
 */
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { ChartSpan } from './ChartSpan.ts';
import { ChartTooltip } from './ChartTooltip.tsx';

test.each([
  { label: '2026-09', heading: '2026-09-15~2026-09-30' },
  { label: '2026-10', heading: '2026-10' },
  { label: '2027-01', heading: '2027-01-01~2027-01-05' },
  { label: 'Storage', heading: 'Storage' },
])('in a range that cuts months, $label is called $heading', ({ label, heading }) => {
  render(
    <ChartSpan value={{ from: '2026-09-15', to: '2027-01-05' }}>
      <ChartTooltip active label={label} payload={[{ name: 'Cost', value: 1 }]} />
    </ChartSpan>,
  );
  expect(screen.getByText(heading)).toBeTruthy();
});
