/*
 * Builds the script text that runs inside the interpreter by filling the marked places in guest.js
 * from the table of operations. An operation's code is its index in that table, so whoever reads
 * the numbers must use the same order. Generated members go in first, then the OP names left in
 * the handwritten part become numbers.
 */
import guest from './guest.js?raw';
import { operations, properties, type Operation } from './operations';

const codeOf = new Map(operations.map(({ name }, code) => [name, code]));

/**
 * Repeats the test of choose inline, which saves a call when the surface is unchanged and the
 * batch has room.
 */
const write = (code: number, args: string[]) =>
  `if (at !== id || n > LAST) choose(id); b[n++] = ${code}; ${args.map((arg) => `b[n++] = ${arg};`).join(' ')}`;

/**
 * Runs ahead of write, so a refused radius leaves no half-written operation.
 */
const checked = (args: string[]) =>
  args.filter((arg) => arg.startsWith('radius')).map((arg) => `if (${arg} < 0) throw negative(${arg});`).join(' ');

function member({ name, args, as }: Operation, code: number): string {
  const get = `get ${name}() { return askAt(id, 'property', ['${name}']); }`;
  const skip = `if (value === ${name}) return; ${name} = value;`;
  switch (as) {
    case 'method': {
      // The pushed pair is what the handwritten restore pops.
      const count = name === 'save' ? 'openSaves++; paints.push([fillPaint, strokePaint]);' : '';
      return `${name}(${args.join(', ')}) { ${count} ${checked(args)} ${write(code, args)} },`;
    }
    case 'number':
      return `set ${name}(value) { ${skip} ${write(code, args)} }, ${get},`;
    case 'text':
      return `set ${name}(value) { ${skip} ${write(code, [])} texts.push('' + value); isFontWaiting = true; }, ${get},`;
    case 'paint': {
      // fillStyle gives fill, hence fillPaint and the operation fillWith. Paint.use goes before
      // that operation, since the slot must be told before it is used.
      const kind = name.replace('Style', '');
      // A gradient can have got more colours since.
      return `set ${name}(value) {
        if (value === ${name} && typeof value !== 'object') return;
        ${name} = value;
        if (value instanceof Paint) {
          ${kind}Paint = value;
          const slot = Paint.use(value, id);
          ${write(codeOf.get(`${kind}With`)!, ['slot'])}
        } else {
          ${write(code, [])} texts.push('' + value);
        }
      },
      get ${name}() { return askAt(id, 'property', ['${name}']) ?? ${kind}Paint; },`;
    }
    default:
      return '';
  }
}

/** The guest's script: methods that know their code and count are faster than any that looks them up. */
export const guestSource = guest
  .replace('/* last values */', `let ${properties.join(', ')}, fillPaint = null, strokePaint = null;`)
  .replace('/* forget */', `${properties.join(' = ')} = undefined;`)
  .replace('/* members */', operations.map(member).join('\n'))
  .replace(/\bOP\.(\w+)/g, (_, name: string) => {
    const code = codeOf.get(name);
    // Thrown while this module loads, before a preset can run.
    if (code === undefined) throw new Error(`There is no operation ${name}`);
    return String(code);
  });
