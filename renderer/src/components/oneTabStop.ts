const WEEK = 7;
const STEPS: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -WEEK, ArrowDown: WEEK };

/** A ref for a calendar of buttons: it is one stop of the Tab key, and the arrow keys move between its days. */
export function oneTabStop(calendar: HTMLElement | null) {
  if (!calendar) return undefined;
  const days = () => [...calendar.querySelectorAll<HTMLButtonElement>('button')];
  const settle = (stop?: Element | null) => {
    const usable = days().filter(day => !day.disabled);
    const chosen = usable.find(day => day === stop) ?? usable.find(day => day.tabIndex === 0) ?? usable[0];
    for (const day of usable) if (day.tabIndex !== (day === chosen ? 0 : -1)) day.tabIndex = day === chosen ? 0 : -1;
  };
  const focus = ({ target }: FocusEvent) => settle(target as Element);
  const move = (event: KeyboardEvent) => {
    const step = STEPS[event.key];
    const all = days();
    const from = all.indexOf(event.target as HTMLButtonElement);
    if (!step || from < 0) return;
    event.preventDefault();
    let next = from + step;
    while (all[next]?.disabled) next += step;
    all[next]?.focus();
  };
  // Every day is a stop of its own until it has been seen: another month brings new ones.
  settle(calendar.querySelector('[aria-current="date"]'));
  const watcher = new MutationObserver(() => settle());
  watcher.observe(calendar, { childList: true, subtree: true, attributeFilter: ['disabled'] });
  calendar.addEventListener('focusin', focus);
  calendar.addEventListener('keydown', move);
  return () => {
    watcher.disconnect();
    calendar.removeEventListener('focusin', focus);
    calendar.removeEventListener('keydown', move);
  };
}
