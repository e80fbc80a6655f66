/*
 * Declares for TypeScript callers the lint configuration built around an existing program.
 */
import type { Linter } from 'eslint';
import type { Program } from 'typescript';

export function rulesOfTypes(program: Program): Linter.Config;
