/*
 * Draws the crumbs that the pane's page has put into the breadcrumb state, with a separator before
 * each but the first. As it takes no props and is memoized, a change of that state is what draws
 * it again, not a render of its parent.
 */
import { ChevronRight } from 'lucide-react';
import { Fragment, memo, useContext } from 'react';
import { Link } from 'react-router';
import { cn } from '#page/components/classNames.ts';
import { crumbLabel, type ShellCrumb, ShellBreadcrumbStateContext } from './Breadcrumbs.tsx';

/** A pane's breadcrumb bar; it takes no room while its page has set none. */
export const ShellBreadcrumbHeader = memo(function ShellBreadcrumbHeader() {
  const { crumbs } = useContext(ShellBreadcrumbStateContext);
  if (crumbs.length === 0) return null;
  return (
    <nav className="flex h-10 shrink-0 items-center gap-1.5 overflow-hidden border-b border-border px-4">
      {crumbs.map((crumb, index) => (
        // A breadcrumb is redrawn as a whole: its places are its identity.
        <Fragment key={index}>
          {index > 0 && <Separator divider={typeof crumb !== 'string' && crumb.divider === true} />}
          <Crumb crumb={crumb} last={index === crumbs.length - 1} />
        </Fragment>
      ))}
    </nav>
  );
});

/**
 * Hidden from screen readers, as it carries no meaning. A divider asked for by the first crumb has
 * no effect, since nothing stands before it.
 */
function Separator({ divider }: { divider: boolean }) {
  return divider ? (
    <span aria-hidden className="mx-1 h-4 w-px shrink-0 bg-border" />
  ) : (
    <ChevronRight aria-hidden className="size-3.5 shrink-0 text-muted-foreground" />
  );
}

const step = 'max-w-64 min-w-0 truncate rounded text-muted-foreground';
const link = cn(step, 'transition-colors duration-120 hover:text-foreground');

/**
 * The order of the cases decides: a node replaces everything, even the heading of the last crumb;
 * the last crumb is never a link, whatever its address; onClick wins over to. "Home", then "Jobs"
 * with to "/jobs", then "Run" give plain text, a link and the heading.
 */
function Crumb({ crumb, last }: { crumb: ShellCrumb; last: boolean }) {
  const { node, onClick, to } = typeof crumb === 'string' ? {} : crumb;
  const label = crumbLabel(crumb);
  if (node) return <>{node}</>;
  if (last) {
    return (
      <h1 aria-current="page" title={label} className="min-w-0 truncate font-semibold">
        {label}
      </h1>
    );
  }
  if (onClick) {
    return (
      <button type="button" title={label} className={link} onClick={onClick}>
        {label}
      </button>
    );
  }
  if (to) {
    return (
      <Link to={to} title={label} className={link}>
        {label}
      </Link>
    );
  }
  return (
    <span title={label} className={step}>
      {label}
    </span>
  );
}
