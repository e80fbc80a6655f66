import { useStore } from 'zustand';
import { isPreset, type LibraryItem } from '@/components/materials';
import { isSystemBuiltinPreset } from '@/pages/lightSync/data/imperativePresets';
import type { UserPreset } from '@/store/presets';
import { useUserStore } from '@/store/user';
import type { LibraryActs } from '../model/acts';
import type { Library } from '../model/library';
import { type CardActs, MaterialCard } from './MaterialCard';
import { useGradually } from './useGradually';

interface GridProps {
  items: readonly LibraryItem[];
  acts: LibraryActs['cards'];
}

export function OwnGrid({ items, acts, library }: GridProps & { library: Library }) {
  const isLogin = useUserStore((user) => user.isLogin);
  const { selection, isBatchMode } = useStore(library);
  const actsFor = (item: LibraryItem, isBuiltIn: boolean): CardActs => {
    if (!isPreset(item)) return isBuiltIn ? acts.systemMaterial : acts.material;
    return isLogin && !(item as UserPreset).isFromNet ? acts.sharablePreset : acts.preset;
  };
  return (
    <div className="cards">
      {useGradually(items).map((item) => {
        const isBuiltIn = isSystemBuiltinPreset(item.id);
        return (
          <MaterialCard
            key={item.id}
            item={item}
            isPreset={isBuiltIn}
            isBatchMode={isBatchMode}
            isSelected={isBatchMode && selection.has(item.id)}
            {...actsFor(item, isBuiltIn)}
          />
        );
      })}
    </div>
  );
}

export const NetworkGrid = ({ items, acts }: GridProps) => (
  <div className="cards is-network">
    {useGradually(items).map((item) => (
      <MaterialCard
        key={item.id}
        item={item}
        isNetwork
        isPreset={isSystemBuiltinPreset(item.id)}
        {...acts.networkPreset}
      />
    ))}
  </div>
);
