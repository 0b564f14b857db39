import { createContext } from 'react';

/** Names the page that the user is on, for what is begun there and told of later. */
export const PlaceContext = createContext<() => string>(() => '');
