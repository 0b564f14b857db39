import { beforeAll, beforeEach, expect, test } from 'vitest';
import { dropStraySecondPresses } from './secondPresses.ts';

beforeAll(() => dropStraySecondPresses());

const pressed: string[] = [];
let now = 0;

beforeEach(() => {
  pressed.length = 0;
  now += 10_000;
  document.body.innerHTML = `<ul><li>May <button>Delete</button></li><li>June <button>Delete</button></li></ul>
    <button id="next">Next</button><button id="send">Send</button><button id="test" data-press-once>Test</button>
    <div id="ground"></div>`;
});

function send(element: Element, event: Event, after: number): void {
  now += after;
  Object.defineProperty(event, 'timeStamp', { value: now });
  element.dispatchEvent(event);
}

/** One press at the same place, some milliseconds after the last. */
function press(element: Element, after = 150): void {
  const place = { bubbles: true, cancelable: true, clientX: 40, clientY: 40 };
  send(element, new MouseEvent('pointerdown', place), after);
  send(element, new MouseEvent('click', { ...place, detail: 1 }), 0);
}

const find = (selector: string) => document.querySelector(selector)!;
const note = (selector: string, does: () => void = () => {}) =>
  find(selector).addEventListener('click', () => {
    pressed.push(selector);
    does();
  });

test.each([
  { case: 'what means the same is pressed twice', first: '#next', second: '#next', hits: ['#next', '#next'] },
  { case: 'the next line has moved up', first: 'li:first-child button', second: 'li:last-child button' },
  { case: 'a dialog has opened', first: '#next', second: '#ground' },
  { case: 'a message is sent once', first: '#test', second: '#test' },
  {
    case: 'a slow second press is one of its own',
    first: '#next',
    second: '#ground',
    wait: 900,
    hits: ['#next', '#ground'],
  },
])('$case', ({ first, second, wait, hits = [first] }) => {
  note(first);
  if (second !== first) note(second);
  press(find(first));
  press(find(second), wait);
  expect(pressed).toEqual(hits);
});

test.each([
  { becomes: 'another one', change: (button: Element) => (button.textContent = 'Stop') },
  { becomes: 'switched on', change: (button: Element) => button.setAttribute('aria-checked', 'true') },
])('a button that the first press has made $becomes is not pressed again', ({ change }) => {
  note('#send', () => change(find('#send')));
  press(find('#send'));
  press(find('#send'));
  expect(pressed).toEqual(['#send']);
});

test('a button that comes to mean something else while it is pressed a second time is left alone', () => {
  note('#send');
  press(find('#send'));
  find('#send').addEventListener('pointerdown', () => (find('#send').textContent = 'Stop'));
  press(find('#send'));
  expect(pressed).toEqual(['#send']);
});

test('Enter that is held, or comes again when it has closed its form, does nothing', () => {
  const keys: string[] = [];
  document.body.addEventListener('keydown', ({ target }) => keys.push((target as Element).id));
  const enter = (selector: string, repeat = false, after = 100) =>
    send(find(selector), new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, repeat }), after);
  enter('#send');
  enter('#send', true);
  find('#send').remove();
  enter('#next');
  enter('#next', false, 900);
  expect(keys).toEqual(['send', 'next']);
});
