/** The keys that form a heart. */
export const HEART_CODES_SET: ReadonlySet<string | undefined> = new Set([
  'Digit8', 'Digit9', 'Minus', 'Equal', 'KeyU', 'KeyI', 'KeyO', 'KeyP', 'BracketLeft', 'BracketRight', 'KeyJ', 'KeyK',
  'KeyL', 'Semicolon', 'Quote', 'Comma', 'Period', 'KeyM', 'Slash', 'AltRight',
]);
