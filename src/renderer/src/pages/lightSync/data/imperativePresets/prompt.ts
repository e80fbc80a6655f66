/** What a user pastes into an AI beside the guide; the end is theirs to replace. */
export const AI_PRESET_PROMPT = '请严格按照这份文档的要求，为我的键盘制作一个灯光素材，我想要的效果是：XXX';
