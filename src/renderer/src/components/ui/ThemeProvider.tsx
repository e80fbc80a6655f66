import { ThemeProvider as NextThemes, useTheme } from 'next-themes';
import type { ReactNode } from 'react';

// next-themes renders a script for pages made on a server. Here React must take it for data, or it complains.
const inertScript = { type: 'application/json' };

/** "dark", "light" or "system"; a class on the root element tells which one applies. */
export const ThemeProvider = ({ children }: { children: ReactNode }) => (
  <NextThemes
    attribute="class"
    storageKey="lumivane-theme"
    defaultTheme="dark"
    enableSystem
    enableColorScheme={false}
    disableTransitionOnChange
    scriptProps={inertScript}
  >
    {children}
  </NextThemes>
);

export { useTheme };
