import type { ComponentType } from 'react';
import { AuroraSection } from './sections/AuroraSection';
import { BrutalistSection } from './sections/BrutalistSection';
import { CyberpunkSection } from './sections/CyberpunkSection';
import { EditorialSection } from './sections/EditorialSection';
import { MechaSection } from './sections/MechaSection';
import { MinimalSection } from './sections/MinimalSection';
import './styleCompare.css';

interface Style {
  num: string;
  name: string;
  tag: string;
  Component: ComponentType;
}

const STYLES: readonly Style[] = [
  { num: '01', name: 'Hyperdrive Cyberpunk', tag: 'NEON · HUD · SCANLINES', Component: CyberpunkSection },
  { num: '02', name: 'Studio Minimal', tag: 'MONOCHROME · WHITESPACE · TYPE-LED', Component: MinimalSection },
  { num: '03', name: 'Editorial Glow', tag: 'SERIF · HALO · MAGAZINE', Component: EditorialSection },
  { num: '04', name: 'Brutalist Arcade', tag: 'PIXEL · BLOCK · OFFSET-SHADOW', Component: BrutalistSection },
  { num: '05', name: 'Aurora Soft', tag: 'PASTEL · ROUNDED · WARM-TECH', Component: AuroraSection },
  { num: '06', name: 'Mecha Industrial', tag: 'BLUEPRINT · CORNER · MONO', Component: MechaSection },
];

const StyleLabel = ({ num, name, tag }: Omit<Style, 'Component'>) => (
  <div className="style-label">
    <b>{num}</b>
    <h2>
      {name}
      <small>{tag}</small>
    </h2>
  </div>
);

/** The same content in six looks, for whoever chooses one. Each look ends with its own section. */
export default function StyleComparePage() {
  return (
    <div className="style-compare">
      <main>
        <h1>UI Style — Side-by-side Comparison</h1>
        <p lang="zh-CN">相同的内容（4 个模块卡 + 标题）用 6 种完全不同的视觉语言渲染。滚动浏览，挑你最有感觉的那个 →</p>
        {STYLES.map(({ Component, ...style }) => (
          <div key={style.num} className="sample">
            <StyleLabel {...style} />
            <Component />
          </div>
        ))}
        <aside lang="zh-CN">
          <h2>HOW TO CHOOSE</h2>
          <p>
            看完后告诉我你的选择即可——可以直接说 <b>"用 03"</b>，也可以混搭，比如：
          </p>
          <p>· "用 06 的工程感 + 02 的留白"</p>
          <p>· "Aurora 的颜色但要更冷一点，字体换 Cyberpunk 那种"</p>
          <p>· "Brutalist 太极端了，但喜欢它的色块；做个减弱版"</p>
        </aside>
      </main>
    </div>
  );
}
