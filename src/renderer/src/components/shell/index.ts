export * from './AsidePage';
export * from './CyberRouteLoading';
export * from './decor/ArcBorder';
export * from './decor/DeferredPixelBlast';
export * from './decor/GlitchText';
export * from './errors/AppErrorBoundary';
export * from './PageOutlet';
export * from './useGoBack';
