/*
 * Draws charts with mermaid and checks that crowded labels are turned without losing their text,
 * while labels with enough room stay level.
 */
import mermaid from 'mermaid';
import { expect, test } from 'vitest';
import { labelsApart } from './labelsApart.ts';

const days = Array.from({ length: 31 }, (_, index) => `"Dec ${index + 1}"`);

test.each([
  { labels: ['EC2', 'S3'], slope: 0 },
  { labels: days, slope: -45 },
  { labels: ['"Amazon Elastic Compute Cloud"', '"AWS Key Management Service"', '"云服务器"', 'S3'], slope: -45 },
])('labels that have no room beside each other slope, inside the drawing: $labels.0', async ({ labels, slope }) => {
  // The title "Costs" is needed: `titleOf` reads its height below the labels and would find no
  // number without it.
  const chart = ['xychart-beta', `x-axis "Costs" [${labels.join(', ')}]`, `bar [${labels.map(() => 9).join(', ')}]`];
  const { svg } = await mermaid.render('chart', chart.join('\n'));
  document.body.innerHTML = labelsApart(svg);
  const texts = [...document.querySelectorAll('.bottom-axis .label text')];
  expect(texts.map(text => text.textContent)).toEqual(labels.map(label => label.replaceAll('"', '')));
  for (const text of texts) expect(text.getAttribute('transform')).toContain(`rotate(${slope})`);
  // What stands below them moves down, and the drawing grows with it.
  const heightOf = (drawing: string) => Number(/viewBox="\S+ \S+ \S+ ([\d.]+)"/.exec(drawing)?.[1]);
  const titleOf = (drawing: string) => Number(/class="title">[^]*?translate\([\d.]+,([\d.]+)/.exec(drawing)?.[1]);
  const grown = heightOf(labelsApart(svg)) - heightOf(svg);
  // Where nothing slopes, the drawing comes back unchanged and has grown by 0.
  expect(grown > 30).toBe(slope !== 0);
  // The title must move by just as much as the drawing grows, or the sloping labels would run into
  // it or it would leave the drawing.
  expect(titleOf(labelsApart(svg)) - titleOf(svg)).toBeCloseTo(grown);
});
