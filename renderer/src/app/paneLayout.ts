import { cn } from '#page/components/classNames.ts';

const isUnder = (pathname: string, root: string) => pathname === root || pathname.startsWith(`${root}/`);

export const isBillsRoute = (pathname: string) => isUnder(pathname, '/bills');

const FULL_BLEED_ROOTS = ['/anomaly', '/dashboard', '/workspaces'];
const FULL_BLEED_PATHS = new Set(['/vtags', '/resources', '/browser', '/agent']);

/** These pages fill their pane edge to edge and scroll by themselves. */
export function isFullBleedRoute(pathname: string): boolean {
  return (
    isBillsRoute(pathname) ||
    FULL_BLEED_ROOTS.some(root => isUnder(pathname, root)) ||
    FULL_BLEED_PATHS.has(pathname) ||
    pathname.startsWith('/allocation/domain/')
  );
}

export const COMPACT_PAGE_ROOTS: ReadonlySet<string> = new Set([
  '/',
  '/budgets',
  '/k8s',
  '/cost-reports',
  '/accounts',
  '/sync',
  '/bill-exports',
  '/sharing',
  '/exchange',
  '/tools',
  '/notifications',
  '/agent-settings',
]);

export const CONSTRAINED_PATHS: ReadonlySet<string> = new Set(['/analysis']);

/** The scrolling and the margins around a page. */
export function contentAreaClass(pathname: string): string {
  if (isFullBleedRoute(pathname)) return 'flex flex-col overflow-hidden';
  const compact = COMPACT_PAGE_ROOTS.has(`/${pathname.split('/')[1]}`);
  return cn('overflow-x-hidden overflow-y-auto [scrollbar-gutter:stable]', compact ? 'p-3' : 'px-6 pt-4 pb-6');
}

export function contentShellClass(pathname: string): string {
  return cn(
    // No transform stays behind: it would catch what a page fixes to the window.
    'transition-[opacity,translate] duration-150 starting:translate-y-1 starting:opacity-0',
    isFullBleedRoute(pathname) ? 'flex min-h-0 flex-1 flex-col' : 'w-full',
    CONSTRAINED_PATHS.has(pathname) && 'mx-auto max-w-[72rem]',
  );
}

/** Sections with a frame of their own, which stays while the user goes from one scope to the next. */
const FRAMED_SECTIONS = ['/bills', '/anomaly', '/allocation/domain'];

/** A change of it builds the page anew. */
export function shellKey(pathname: string): string {
  // A new dashboard gets its address while the user works on it.
  if (pathname.startsWith('/dashboard/')) return '/dashboard/';
  return FRAMED_SECTIONS.find(root => isUnder(pathname, root)) ?? pathname;
}
