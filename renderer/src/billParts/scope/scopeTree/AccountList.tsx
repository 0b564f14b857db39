import { useEffect, useRef, useState } from 'react';
import { useLocation } from 'react-router';
import { AccountTreeLink, type AccountTreeLinkProps } from './AccountTreeLink.tsx';

/** Rows that come and go together. */
const BLOCK = 50;
/** Of one row, in pixels. */
const ROW_HEIGHT = 28;

/** A list of accounts; of thousands it draws those near the ones in sight. */
export function AccountList({ accounts }: { accounts: readonly AccountTreeLinkProps[] }) {
  if (accounts.length <= 2 * BLOCK) return accounts.map(account => <AccountTreeLink key={account.to} {...account} />);
  const blocks = Array.from({ length: Math.ceil(accounts.length / BLOCK) }, (_, index) =>
    accounts.slice(index * BLOCK, (index + 1) * BLOCK),
  );
  return blocks.map((block, index) => <Block key={block[0]!.to} accounts={block} first={index === 0} />);
}

function Block({ accounts, first }: { accounts: readonly AccountTreeLinkProps[]; first: boolean }) {
  const { pathname } = useLocation();
  const box = useRef<HTMLDivElement>(null);
  const [near, setNear] = useState(first);
  // The block with the open account is always rendered, since that account scrolls itself into view when it appears.
  const onShow = accounts.some(({ to }) => to.split('?')[0] === pathname);
  useEffect(() => {
    const watcher = new IntersectionObserver(entries => setNear(entries.at(-1)!.isIntersecting), {
      root: box.current!.closest('[data-scope-scroller]'),
      rootMargin: '600px 0px',
    });
    watcher.observe(box.current!);
    return () => watcher.disconnect();
  }, []);
  return (
    <div ref={box} style={{ height: accounts.length * ROW_HEIGHT }}>
      {(near || onShow) && accounts.map(account => <AccountTreeLink key={account.to} {...account} />)}
    </div>
  );
}
