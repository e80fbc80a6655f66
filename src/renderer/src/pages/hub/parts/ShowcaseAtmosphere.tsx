/** The light that a keyboard throws on the desk around its card. */
export const ShowcaseAtmosphere = () => <div className="showcase-atmosphere" aria-hidden />;
