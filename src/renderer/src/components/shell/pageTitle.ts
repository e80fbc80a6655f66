import { createContext, useContext } from 'react';

/** The name of the page that the sidebar marks, for pages that show none of their own. */
export const PageTitle = createContext('');
export const usePageTitle = () => useContext(PageTitle);
