// What a page has before its own scripts: the settings, the global kit and the texts.
import '../../src/bundles/lib';
import '../../src/bundles/strings';

Object.assign(window, {
  webSiteUrl: window.location.origin,
  defaultDatabase: 'DW_CRUD',
  defaultSolution: 'SOLUTION1',
  isFlow: false,
  currentVersion: '1.1.8',
});
