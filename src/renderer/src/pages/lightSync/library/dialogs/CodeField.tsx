import { useId } from 'react';
import { Field } from '@/components/ui';
import { texts } from '../texts';

/** A whole preset, so that one sees what is meant. */
const example = `{
  id: 'my-custom-preset', name: '旋转方块', icon: '🔷',
  description: '发光的方块绕画布中心旋转',
  category: 'ambient', mode: 'imperative', canvas2d: true,
  setup: () => ({ angle: 0 }),
  render(ctx, state, input) {
    const g = ctx.canvas2d;
    state.angle += input.deltaTime / 1000;
    g.save();
    g.translate(ctx.width / 2, ctx.height / 2);
    g.rotate(state.angle);
    g.shadowBlur = 40;
    g.shadowColor = g.fillStyle = '#00f5d4';
    g.fillRect(-60, -60, 120, 120);
    g.restore();
  },
  cleanup() {},
}`;

export function CodeField({ value, onValueChange }: { value: string; onValueChange: (value: string) => void }) {
  const id = useId();
  return (
    <div className="code-field">
      <label htmlFor={id}>{texts.importDialog.code}</label>
      <Field>
        <textarea id={id} rows={17} value={value} placeholder={example} spellCheck={false} autoComplete="off" autoFocus
          onChange={({ target }) => onValueChange(target.value)} />
      </Field>
    </div>
  );
}
