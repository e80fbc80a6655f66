import { createContext, type ReactNode, useContext } from 'react';

const Language = createContext<string | undefined>(undefined);

/** Around texts in one language, whatever the program's. What floats over them lies elsewhere in the document. */
export const InLanguage = ({ lang, children }: { lang: string | undefined; children: ReactNode }) => (
  <Language value={lang}>
    <div lang={lang} className="contents">{children}</div>
  </Language>
);

export const useLanguageAround = () => useContext(Language);
