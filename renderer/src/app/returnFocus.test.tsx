import { beforeAll, expect, test } from 'vitest';
import { returnFocus } from './returnFocus.ts';

beforeAll(returnFocus);

test.each([
  { meanwhile: 'nothing else', act: () => {}, focused: 'name' },
  { meanwhile: 'another button', act: () => document.getElementById('other')!.focus(), focused: 'other' },
])('a field is disabled while its form saves, and the user touches $meanwhile', async ({ act, focused }) => {
  document.body.innerHTML = '<fieldset><input id="name"></fieldset><button id="other">Other</button>';
  const fieldset = document.querySelector('fieldset')!;
  const field = document.getElementById('name')!;
  field.focus();
  fieldset.disabled = true;
  await Promise.resolve();
  // As the browser does with the next picture.
  field.blur();
  act();
  fieldset.disabled = false;
  await Promise.resolve();
  expect(document.activeElement?.id).toBe(focused);

  // That was all: another form's save moves nothing.
  (document.activeElement as HTMLElement).blur();
  fieldset.toggleAttribute('disabled');
  fieldset.toggleAttribute('disabled');
  await Promise.resolve();
  expect(document.activeElement).toBe(document.body);
});
