/** The categories of presets and of keyframe materials. Code names one by its label; 0 stands for none. */
export const PresetType = {
  spectrum: { value: 1, label: 'spectrum', text: '频谱' },
  screen: { value: 2, label: 'screen', text: '映射' },
  ambient: { value: 3, label: 'ambient', text: '氛围' },
  rhythm: { value: 4, label: 'rhythm', text: '节奏' },
  waveform: { value: 5, label: 'waveform', text: '波形' },
} as const;

export const getValueByLabel = (label: string): number | undefined =>
  Object.values(PresetType).find((type) => type.label === label)?.value;
