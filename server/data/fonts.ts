// The fonts that the designers offer at first, and those that an administrator can add.
interface Font {
  text: string;
  /** As a style names it. */
  value: string;
  src: string;
  family?: string;
}

const font = (text: string, family: string, value = text): Font => ({ text, value, src: 'System', family });

export const fonts: Font[] = [
  font('Arial', 'sans-serif'),
  font('Verdana', 'sans-serif'),
  font('Times New Roman', 'serif'),
  font('Courier New', 'monospace'),
  font('微軟正黑體', 'sans-serif', 'Microsoft JhengHei'),
  font('微软雅黑', 'sans-serif', 'Microsoft YaHei'),
];

export const otherFonts: Font[] = [
  font('Calibri', 'sans-serif'),
  font('Cambria', 'serif'),
  font('Georgia', 'serif'),
  font('Helvetica', 'sans-serif'),
  font('Tahoma', 'sans-serif'),
  font('Trebuchet MS', 'sans-serif'),
  font('Noto Sans', 'sans-serif'),
  font('標楷體', 'serif', 'DFKai-SB'),
  font('新細明體', 'serif', 'PMingLiU'),
  font('宋体', 'serif', 'SimSun'),
];
