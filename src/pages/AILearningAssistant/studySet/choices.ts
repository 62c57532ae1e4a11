// The names of the values that the supervisor's settings can have.

export const intensityHours = ['每日学习 3-5 h', '每日学习 5-7 h', '每日学习 7-9 h'];

/** The names of the frequencies 1, 2 and 3. */
export const frequencyLabels = ['一天一次', '一天三次', '三天一次'];

/** Writes "08:00" as "8：00". */
export const timeLabel = (time: string): string => time.replace(/^0/, '').replace(':', '：');

export const modeTexts = (mode: number) =>
  mode === 1 ? { title: '跟随直播', line: '与当前课程同步' } : { title: '从头学习', line: '按初始进度学习' };
