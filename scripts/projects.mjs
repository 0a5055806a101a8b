// The Android and iOS projects that the app's pages are handed to: made by the phone runtime's command line, then fitted to the app.
import { execFileSync, execSync } from 'node:child_process';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dressAndroid, dressIos, setVersion } from './appearance.mjs';
import { edit } from './edit.mjs';
import { guardAndroid, guardIos } from './startClass.mjs';

export const APP = { appId: 'com.orvo.app', appName: 'Orvo' };

const ANDROID_PERMISSIONS = ['ACCESS_COARSE_LOCATION', 'ACCESS_FINE_LOCATION', 'CAMERA', 'READ_CONTACTS'];

/** Menu entries start other apps by their package names; an app that does not ask for them this way is told that there are none. */
const ANDROID_QUERIES = `
    <queries>
        <intent>
            <action android:name="android.intent.action.MAIN" />
            <category android:name="android.intent.category.LAUNCHER" />
        </intent>
    </queries>
`;

const ANDROID_START = `{
    @Override
    protected void onCreate(Bundle savedInstanceState) {
        super.onCreate(savedInstanceState);
        EdgeToEdge.enable(this);
    }
}
`;

const MAIN = 'android/app/src/main';
const ACTIVITY = `${MAIN}/java/${APP.appId.replaceAll('.', '/')}/MainActivity.java`;

function prepareAndroid() {
  const permissions = ANDROID_PERMISSIONS.map((name) => `    <uses-permission android:name="android.permission.${name}" />\n`);
  edit(
    `${MAIN}/AndroidManifest.xml`,
    ['</manifest>', `${permissions.join('')}${ANDROID_QUERIES}</manifest>`],
    ['allowBackup="true"', 'allowBackup="false"'],
  );
  // older phones, too, let the pages reach below the system bars
  edit(
    ACTIVITY,
    ['import com', 'import android.os.Bundle;\nimport androidx.activity.EdgeToEdge;\nimport com'],
    [/\{\s*\}\s*$/, ANDROID_START],
  );
  // what shows around the pages is as light as they are
  edit(
    `${MAIN}/res/values/styles.xml`,
    ['AppCompat.DayNight', 'AppCompat.Light'],
    ['Theme.SplashScreen">', '$&\n        <item name="windowSplashScreenBackground">@color/splash</item>'],
  );
  dressAndroid();
  // the scanner's lowest
  edit('android/variables.gradle', [/minSdkVersion = \d+/, 'minSdkVersion = 26']);
}

/** An iPhone ends an app that asks for one of these without a reason. */
const IOS_REASONS = {
  NSCameraUsageDescription: 'To take pictures and to scan codes for your records.',
  NSMicrophoneUsageDescription: 'To record the sound of the videos that you take.',
  NSPhotoLibraryUsageDescription: 'To add pictures to your records.',
  NSPhotoLibraryAddUsageDescription: 'To keep a copy of the pictures that you take.',
  NSLocationWhenInUseUsageDescription: 'To record where you are.',
  NSContactsUsageDescription: 'To fill in phone numbers from your address book.',
};

const IOS_PUSH = `
    func application(_ application: UIApplication, didRegisterForRemoteNotificationsWithDeviceToken deviceToken: Data) {
        NotificationCenter.default.post(name: .capacitorDidRegisterForRemoteNotifications, object: deviceToken)
    }

    func application(_ application: UIApplication, didFailToRegisterForRemoteNotificationsWithError error: Error) {
        NotificationCenter.default.post(name: .capacitorDidFailToRegisterForRemoteNotifications, object: error)
    }
}
`;

const PLAIN = 'NSAllowsArbitraryLoadsInWebContent';

/** An Info.plist with all keys that the app needs; without `PLAIN` its pages reach no server at http. One that stands there keeps its text. */
export function withKeys(plist, isPlain) {
  const lacks = ([name]) => !plist.includes(`<key>${name}</key>`);
  const keys = Object.entries(IOS_REASONS).map(([name, reason]) => [name, `<string>${reason}</string>`]);
  if (isPlain) keys.push(['NSAppTransportSecurity', '<dict>\n\t</dict>']);
  const lines = keys.filter(lacks).map(([name, value]) => `\t<key>${name}</key>\n\t${value}\n`);
  const whole = plist.replace(/(?=<\/dict>\s*<\/plist>)/, lines.join(''));
  if (!isPlain || !lacks([PLAIN])) return whole;
  return whole.replace(/<key>NSAppTransportSecurity<\/key>\s*<dict>/, `$&\n\t\t<key>${PLAIN}</key>\n\t\t<true/>`);
}

function prepareIos() {
  edit('ios/App/App/AppDelegate.swift', [/\}\s*$/, IOS_PUSH]);
  dressIos();
}

export const projects = { android: prepareAndroid, ios: prepareIos };

const CLI = 'node_modules/@capacitor/cli';
const majorOf = (version) => Number(/\d+/.exec(version));

/** The command line may need a newer Node than the rest of this repository: then that comes as a package, too. */
function findNode(needed) {
  if (majorOf(process.versions.node) >= needed) return process.execPath;
  console.log(`The phone projects' command line needs Node ${needed}: taking it as a package.`);
  return execSync(`npx --yes --prefer-offline --package=node@${needed} -- node --print process.execPath`, { encoding: 'utf8' }).trim();
}

/** Answers what makes a project where it is missing, and what hands it the fresh pages and plug-ins. */
export function openProjects() {
  const { version, engines } = JSON.parse(readFileSync(`${CLI}/package.json`, 'utf8'));
  const node = findNode(majorOf(engines.node));
  const run = (...command) => execFileSync(node, [`${CLI}/bin/capacitor`, ...command], { stdio: 'inherit' });
  const line = `${majorOf(version)}`;
  return {
    make(platform) {
      const mark = `${platform}/.runtime`;
      if (existsSync(platform)) {
        if (existsSync(mark) && readFileSync(mark, 'utf8') === line) return;
        throw new Error(
          `The project in ${platform}/ was made for an older phone runtime. Move that folder away and run this again; then take over what you had changed in it, such as icons and signing.`,
        );
      }
      try {
        run('add', platform);
        projects[platform]();
        writeFileSync(mark, line);
      } catch (error) {
        rmSync(platform, { recursive: true, force: true });
        throw error;
      }
    },
    /** Answers what its developers still have to do by hand. */
    update(platform, appVersion, isPlain) {
      run('sync', platform);
      if (appVersion) setVersion(platform, appVersion);
      if (platform === 'android') return guardAndroid(MAIN);
      const plist = 'ios/App/App/Info.plist';
      writeFileSync(plist, withKeys(readFileSync(plist, 'utf8'), isPlain));
      return guardIos('ios/App/App');
    },
  };
}
