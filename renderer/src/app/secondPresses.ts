/** As long as most desktops wait for the second press of a double click. */
const DOUBLE_CLICK_MS = 500;
const HAND_PX = 10;

const ROLES = 'button link tab menuitem menuitemcheckbox menuitemradio option treeitem switch checkbox radio combobox';
const CONTROL = `button, a, input, textarea, label, summary, ${ROLES.replace(/\w+/g, '[role="$&"],').slice(0, -1)}`;
const LINE = 'tr, li, [role="row"], [role="option"], [role="treeitem"]';

interface Press {
  x: number;
  y: number;
  target: Element;
  meaning: string;
}

const controlOf = (target: Element) => target.closest(CONTROL) ?? target;

const STATES = ['aria-checked', 'aria-pressed', 'aria-expanded', 'aria-selected'];

/**
 * What pressing an element does, as the user reads it: "Stop" in place of "Send", the next line's "Delete", or switching
 * off what has just been switched on.
 */
function meaningOf(element: Element): string {
  if (!element.matches(CONTROL)) return '';
  const texts = [element.getAttribute('aria-label') ?? element.textContent, element.closest(LINE)?.textContent];
  const { checked } = element as HTMLInputElement;
  return [...texts, checked, ...STATES.map(state => element.getAttribute(state))].join('\n');
}

function stop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * Many people click everything twice. The second press of a double click counts only where it hits what the first one
 * hit, and means the same: not what has moved under the pointer since, nor the ground beside a dialog that has just
 * opened. Work, such as sending a message, is done once. Enter likewise does nothing when it is held down, or pressed
 * again after it has closed something. Answers the way to end this.
 */
export function dropStraySecondPresses(): () => void {
  const ended = new AbortController();
  const listening = { capture: true, signal: ended.signal };
  let first: Press | undefined;
  let lastPress = -Infinity;
  let isSecond = false;
  let isStray = false;
  const hitsAnother = (target: Element) => target !== first!.target || meaningOf(target) !== first!.meaning;
  window.addEventListener(
    'pointerdown',
    event => {
      const target = controlOf(event.target as Element);
      const { timeStamp: at, clientX: x, clientY: y } = event;
      isSecond =
        first !== undefined && at - lastPress < DOUBLE_CLICK_MS && Math.hypot(x - first.x, y - first.y) < HAND_PX;
      lastPress = at;
      if (!isSecond) first = { x, y, target, meaning: meaningOf(target) };
      isStray = isSecond && (hitsAnother(target) || target.matches('[data-press-once]'));
      if (isStray) stop(event);
    },
    listening,
  );
  for (const type of ['mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const) {
    window.addEventListener(
      type,
      event => {
        // A click without a count comes from the keyboard or a program.
        if (type === 'click' && event.detail === 0) return;
        // What the first press does may show while the second is held down.
        if (type === 'click' && isSecond && hitsAnother(controlOf(event.target as Element))) isStray = true;
        if (isStray) stop(event);
      },
      listening,
    );
  }

  let entered: { at: number; target: Element } | undefined;
  window.addEventListener(
    'keydown',
    event => {
      const target = event.target as Element;
      if (event.key !== 'Enter') entered = undefined;
      if (event.key !== 'Enter' || target.matches('textarea, [contenteditable]')) return;
      const { timeStamp: at } = event;
      const hasClosed = entered !== undefined && !entered.target.isConnected && at - entered.at < DOUBLE_CLICK_MS;
      if (event.repeat || hasClosed) stop(event);
      else entered = { at, target };
    },
    listening,
  );
  return () => ended.abort();
}
