import { createContext, useContext } from 'react';

export interface Grant {
  /** The access id of data that another user shared; absent for the user's own. */
  rbacAccessId?: string | undefined;
  isShared: boolean;
}

export const GrantContext = createContext<Grant>({ isShared: false });

export function useGrant(): Grant {
  return useContext(GrantContext);
}
