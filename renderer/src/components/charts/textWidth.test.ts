/*
 * Checks how labels and paths are cut to a room in pixels. The expected texts match the rough
 * widths: at size 11 a Latin letter or the ellipsis takes 6.6, a Chinese character 11.
 */
import { expect, test } from 'vitest';
import { fitLabel, fitPath } from './textWidth.ts';

test.each([
  { text: 'Storage', room: 100, fits: 'Storage' },
  { text: 'Storage', room: 30, fits: 'Sto…' },
  { text: '对象存储', room: 40, fits: '对象存…' },
  { text: '对象存储', room: 5, fits: '…' },
])('$text in $room px reads $fits', ({ text, room, fits }) => {
  expect(fitLabel(text, room, 11)).toBe(fits);
});

// "…/Checkout" would take 66, so in 60 the name stands alone. A slash at the very start parts
// nothing, and that text is cut as a plain label.
test.each([
  { path: 'Shop/Web', room: 100, fits: 'Shop/Web' },
  { path: 'Commerce/Web shop/Checkout', room: 100, fits: '…shop/Checkout' },
  { path: 'Commerce/Web shop/Checkout', room: 60, fits: 'Checkout' },
  { path: 'Commerce/Web shop/Checkout', room: 40, fits: 'Check…' },
  { path: '/usage of a disk', room: 40, fits: '/usag…' },
])('the path $path in $room px reads $fits', ({ path, room, fits }) => {
  expect(fitPath(path, room, 11)).toBe(fits);
});
