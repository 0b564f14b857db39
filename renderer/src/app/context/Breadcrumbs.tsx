import { createContext, type ReactNode, useContext, useLayoutEffect, useMemo, useRef, useState } from 'react';

/** One step of a pane's breadcrumb. */
export type ShellCrumb =
  | string
  | {
      label: string;
      /** A path of the pane's router. */
      to?: string;
      onClick?: () => void;
      /** Shown in place of the label. */
      node?: ReactNode;
      /** A thin line in place of the arrow before it. */
      divider?: boolean;
    };

// Two contexts, so that a page that only sets its crumbs isn't drawn again when they change.
export const ShellBreadcrumbContext = createContext<{ setCrumbs: (crumbs: ShellCrumb[]) => void }>({
  setCrumbs: () => undefined,
});
export const ShellBreadcrumbStateContext = createContext<{ crumbs: ShellCrumb[] }>({ crumbs: [] });

export function ShellBreadcrumbProvider({ children }: { children: ReactNode }) {
  const [crumbs, setCrumbs] = useState<ShellCrumb[]>([]);
  const setter = useMemo(() => ({ setCrumbs }), []);
  const state = useMemo(() => ({ crumbs }), [crumbs]);
  return (
    <ShellBreadcrumbContext value={setter}>
      <ShellBreadcrumbStateContext value={state}>{children}</ShellBreadcrumbStateContext>
    </ShellBreadcrumbContext>
  );
}

export const crumbLabel = (crumb: ShellCrumb) => (typeof crumb === 'string' ? crumb : crumb.label);

/** Sets the breadcrumb of the calling page's pane. Only a change of the labels and their addresses counts. */
export function useShellBreadcrumb(crumbs: ShellCrumb[]): void {
  const { setCrumbs } = useContext(ShellBreadcrumbContext);
  const latest = useRef(crumbs);
  const key = JSON.stringify(crumbs.map(crumb => (typeof crumb === 'string' ? crumb : [crumb.label, crumb.to])));
  useLayoutEffect(() => {
    latest.current = crumbs;
  });
  // Before the screen is painted, so that the bar never names the page before.
  useLayoutEffect(() => {
    setCrumbs(latest.current);
    return () => setCrumbs([]);
  }, [key, setCrumbs]);
}
