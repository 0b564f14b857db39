/*
 * Checks where the focus lands after the browser would have lost it, either because a field was
 * disabled during a save or because the focused element left the page. The listeners are installed
 * once on the document, so each case can replace the body's content.
 */
import { beforeAll, expect, test } from 'vitest';
import { returnFocus } from './returnFocus.ts';

beforeAll(() => returnFocus());

test.each([
  { meanwhile: 'nothing else', act: () => {}, focused: 'name' },
  { meanwhile: 'another button', act: () => document.getElementById('other')!.focus(), focused: 'other' },
])('a field is disabled while its form saves, and the user touches $meanwhile', async ({ act, focused }) => {
  document.body.innerHTML = '<fieldset><input id="name"></fieldset><button id="other">Other</button>';
  const fieldset = document.querySelector('fieldset')!;
  const field = document.getElementById('name')!;
  field.focus();
  fieldset.disabled = true;
  // Mutation observers report in a microtask; awaiting a resolved promise lets them run before the
  // test goes on.
  await Promise.resolve();
  // As the browser does with the next picture.
  field.blur();
  act();
  fieldset.disabled = false;
  await Promise.resolve();
  expect(document.activeElement?.id).toBe(focused);

  // That was all: another form's save moves nothing.
  (document.activeElement as HTMLElement).blur();
  // Switched off and on again, with no field waiting for its focus any more.
  fieldset.toggleAttribute('disabled');
  fieldset.toggleAttribute('disabled');
  await Promise.resolve();
  expect(document.activeElement).toBe(document.body);
});

const row = (name: string) => `<li><button>Open ${name}</button><button id="${name}">Delete ${name}</button></li>`;

// With "two" gone, "three" moves into its place and its second button matches. After the last row,
// the new last one serves.
test.each([
  { gone: 'a row', page: `<ul>${row('one')}${row('two')}${row('three')}</ul>`, at: 'two', next: 'Delete three' },
  { gone: 'the last row', page: `<ul>${row('one')}${row('two')}</ul>`, at: 'two', next: 'Delete one' },
  {
    gone: 'a form',
    page: '<p><button>Add</button></p><li><input id="name"></li><p><button>Edit</button></p>',
    at: 'name',
    next: 'Edit',
  },
])('$gone leaves the page with the focus in it: "$next" has it', async ({ page, at, next }) => {
  for (const [press, focused] of [
    [new Event('keydown'), next],
    // The nearest button isn't meant for who works with the mouse.
    [new Event('pointerdown'), at === 'name' ? '' : next],
  ] as const) {
    document.body.innerHTML = `<main><div>${page}</div></main>`;
    const control = document.getElementById(at)!;
    // Must come before the focus: a pointerdown makes returnFocus forget the element it remembers.
    window.dispatchEvent(press);
    control.focus();
    control.closest('li')!.remove();
    await Promise.resolve();
    expect(document.activeElement === document.body ? '' : document.activeElement?.textContent).toBe(focused);
  }
});
