/*
 * Builds a fixed box in the given shadow root, with a canvas for pictures over an invisible
 * textarea for typing. Input flows out: mouse, wheel, key and text events become messages for
 * `tell`, with positions measured from the box. Pictures flow in through `draw`, which paints the
 * newest one on the canvas. A mouse press gives the textarea the focus, but keydown and keyup
 * reach this code only when the caller hands them to the returned `key`. As the function travels
 * as source text, it can use nothing from its module but types.
 */
import type { Rect } from '#shell/index.ts';
import type { SurfaceEvent } from '../messages.ts';

export interface Surface {
  place(bounds: Rect, order: number): void;
  draw(address: string): void;
  setCursor(cursor: string): void;
  /** Whether the keyboard writes here. */
  hasFocus(): boolean;
  /**
   * Takes keydown and keyup alike and tells them apart by the event's type.
   */
  key(event: KeyboardEvent): void;
  remove(): void;
}

/** The place over the page where a view is drawn and takes its input. Brought to the page as source text. */
export function createSurface(layer: ShadowRoot, background: string, tell: (event: SurfaceEvent) => void): Surface {
  const canvas = document.createElement('canvas');
  // Takes the keyboard, so that input methods find a text field to write into.
  const keyboard = document.createElement('textarea');
  const frame = document.createElement('div');
  frame.style.cssText = `position: fixed; overflow: hidden; background: ${background};`;
  canvas.style.cssText = 'position: absolute; inset: 0; width: 100%; height: 100%;';
  keyboard.style.cssText =
    'position: absolute; width: 1px; height: 1px; opacity: 0; resize: none; border: 0; padding: 0;';
  // The canvas comes second, so it lies over the textarea and gets the clicks.
  frame.append(keyboard, canvas);
  layer.append(frame);

  // One bit for each key, added up: Ctrl with Shift gives 2 + 8 = 10.
  const modifiers = (event: MouseEvent | KeyboardEvent) =>
    (event.altKey ? 1 : 0) + (event.ctrlKey ? 2 : 0) + (event.metaKey ? 4 : 0) + (event.shiftKey ? 8 : 0);
  // With the box's left edge at 100, a pointer at 130 is told as x = 30. `more` is spread last, so
  // it wins over the common fields.
  const mouse = (type: string, event: MouseEvent, more: Record<string, unknown> = {}) => {
    const { left, top } = frame.getBoundingClientRect();
    // A move in which no button changed has button -1, which finds nothing here; moves and wheel
    // turns are sent without a button anyway.
    const button = ['left', 'middle', 'right', 'back', 'forward'][event.button];
    tell({
      do: 'mouse',
      params: {
        type,
        x: event.clientX - left,
        y: event.clientY - top,
        modifiers: modifiers(event),
        buttons: event.buttons,
        ...(type === 'mouseMoved' || type === 'mouseWheel' ? {} : { button, clickCount: event.detail || 1 }),
        ...more,
      },
    });
  };
  // The latest move not yet told. The first move asks for an animation frame and later ones only
  // replace the event, so five moves within a frame send one message, with the last position.
  let moved: PointerEvent | undefined;
  canvas.addEventListener('pointermove', event => {
    if (!moved) {
      requestAnimationFrame(() => {
        if (moved) mouse('mouseMoved', moved);
        moved = undefined;
      });
    }
    moved = event;
  });
  // A drag that leaves the canvas still sends its moves and its release here.
  canvas.addEventListener('pointerdown', event => canvas.setPointerCapture(event.pointerId));
  canvas.addEventListener('mousedown', event => {
    // The browser's own handling of the press would take the focus from the textarea again.
    event.preventDefault();
    const { left, top } = frame.getBoundingClientRect();
    // Input methods open their windows beside the focused field, so the field follows the click.
    keyboard.style.translate = `${event.clientX - left}px ${event.clientY - top}px`;
    keyboard.focus({ preventScroll: true });
    mouse('mousePressed', event);
  });
  canvas.addEventListener('mouseup', event => mouse('mouseReleased', event));
  canvas.addEventListener('contextmenu', event => event.preventDefault());
  canvas.addEventListener(
    'wheel',
    event => {
      // Keeps the page underneath from scrolling; this works only because the listener is
      // registered as not passive.
      event.preventDefault();
      mouse('mouseWheel', event, { deltaX: event.deltaX, deltaY: event.deltaY });
    },
    { passive: false },
  );

  const sendKey = (type: string, event: KeyboardEvent) => {
    // Only a key that writes has text: "a" gives "a", Enter a carriage return, ArrowLeft and
    // Ctrl+C nothing. Without text, a key press is sent as `rawKeyDown`.
    const typed =
      event.key.length === 1 && !event.ctrlKey && !event.metaKey ? event.key : event.key === 'Enter' ? '\r' : '';
    tell({
      do: 'key',
      params: {
        type: type === 'keyDown' && !typed ? 'rawKeyDown' : type,
        key: event.key,
        code: event.code,
        windowsVirtualKeyCode: event.keyCode,
        modifiers: modifiers(event),
        autoRepeat: event.repeat,
        location: event.location,
        ...(typed && type === 'keyDown' ? { text: typed } : {}),
      },
    });
  };
  const key = (event: KeyboardEvent) => {
    // These keys belong to a composition, whose finished text arrives through the textarea.
    if (event.isComposing || event.key === 'Process' || event.key === 'Dead') return;
    if (event.type === 'keyup') return sendKey('keyUp', event);
    // False without Ctrl or Cmd. Lower case lets Ctrl+Shift+R, whose key is "R", count as a reload
    // too, then with `force` set.
    const command = (event.ctrlKey || event.metaKey) && event.key.toLowerCase();
    // The text comes with the paste event.
    if (command === 'v') return;
    // Otherwise the character would also land in the textarea, and its input event would send it a
    // second time. Paste has to return before this, or no paste event would follow.
    event.preventDefault();
    if (event.key === 'F5' || command === 'r') return tell({ do: 'reload', force: event.shiftKey });
    sendKey('keyDown', event);
  };
  // Text that comes from an input method, a picture board or a dictation.
  const takeText = () => {
    if (keyboard.value) tell({ do: 'text', text: keyboard.value });
    // Emptied each time, so the next text doesn't carry this one along, and a second event for the
    // same text finds nothing to send.
    keyboard.value = '';
  };
  keyboard.addEventListener('compositionend', takeText);
  // Input during a composition is unfinished; `compositionend` sends the result.
  keyboard.addEventListener('input', event => event.isComposing || takeText());
  keyboard.addEventListener('paste', event => {
    // Kept out of the textarea, whose input event would send the text again.
    event.preventDefault();
    tell({ do: 'text', text: event.clipboardData?.getData('text/plain') ?? '' });
  });
  // What is clicked here is none of the page's business.
  for (const name of ['pointerdown', 'pointerup', 'mousedown', 'mouseup', 'click', 'wheel'])
    frame.addEventListener(name, event => event.stopPropagation());

  let newest = 0;
  return {
    place: (bounds, order) => {
      Object.assign(frame.style, {
        left: `${bounds.x}px`,
        top: `${bounds.y}px`,
        width: `${bounds.width}px`,
        height: `${bounds.height}px`,
        zIndex: String(order),
      });
    },
    draw: address => {
      // Decoding may finish out of order. If picture 3 is asked for while 2 is still decoding, 2
      // finds 2 < 3 and is dropped.
      const number = ++newest;
      const picture = new Image();
      picture.src = address;
      picture.decode().then(
        () => {
          if (number < newest) return;
          // The canvas takes the picture's own pixel size, while its style stretches it over the
          // box. A denser picture thus looks sharper, not larger.
          canvas.width = picture.naturalWidth;
          canvas.height = picture.naturalHeight;
          canvas.getContext('2d')!.drawImage(picture, 0, 0);
        },
        () => {},
      );
    },
    setCursor: cursor => {
      canvas.style.cursor = cursor;
    },
    // Asked of the shadow root, since the document's own `activeElement` names only the host
    // around it.
    hasFocus: () => layer.activeElement === keyboard,
    key,
    remove: () => frame.remove(),
  };
}
