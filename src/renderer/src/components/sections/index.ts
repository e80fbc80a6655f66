export * from './SectionedPage';
export * from './SettingCard';
export * from './SettingCardSkeleton';
