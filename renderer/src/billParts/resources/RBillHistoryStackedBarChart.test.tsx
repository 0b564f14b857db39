/*
 * Renders the chart at a fixed size and reads the value axis, to see that both an estimate and a
 * credit widen its range.
 */
import { render } from '@testing-library/react';
import { ResponsiveContainer } from 'recharts';
import { expect, test } from 'vitest';
import { RBillHistoryStackedBarChart } from './RBillHistoryStackedBarChart.tsx';

test('the axis reaches up to the estimate, and credits hang below zero', () => {
  // The estimate of 400 is far above the highest bar, 100, so only the whisker can bring the axis
  // to $450; the credit of -100 takes it below zero.
  const metrics = [
    { groupName: 'hours', timestamps: ['2026-11', '2026-12'], values: [100, -100] },
    { groupName: 'estimation', timestamps: ['2026-12'], values: [400] },
  ];
  const { container } = render(
    // A container of fixed size around it stands in for the layout that jsdom lacks.
    <ResponsiveContainer width={800} height={300}>
      <RBillHistoryStackedBarChart metrics={metrics} currency="USD" granularity="monthly" />
    </ResponsiveContainer>,
  );
  const labels = [...container.querySelectorAll('.recharts-yAxis-tick-labels text')].map(label => label.textContent);
  expect(labels).toEqual(['-$150', '$0', '$150', '$300', '$450']);
});
