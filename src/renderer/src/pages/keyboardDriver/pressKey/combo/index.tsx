import { ComingPage } from '@/components/shell';

export default () => <ComingPage title="keyboardDriver.pressKey.tabs.compareKeys" />;
