import { useState } from 'react';
import { displayName } from '../parts/displayName.ts';
import { useRecipients } from '../parts/useRecipients.ts';
import { type DetailPanelProps, useReportedDetail } from '../parts/useReportedDetail.ts';
import { UserDetail } from './UserDetail.tsx';
import { UserList } from './UserList.tsx';

/** The people with whom the user shares, or one of them. */
export function UsersPanel(props: DetailPanelProps) {
  const read = useRecipients();
  const [openId, setOpenId] = useState('');
  const opened = read.data?.find(({ rbacUserId }) => rbacUserId === openId);
  useReportedDetail(opened && displayName(opened), props);
  if (openId) return <UserDetail rbacUserId={openId} onRemoved={() => setOpenId('')} />;
  return <UserList read={read} onOpen={setOpenId} />;
}
