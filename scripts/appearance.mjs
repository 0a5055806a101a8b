// What tells the app from others on a phone: its icon, the picture while it starts, and its version.
import { copyFileSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { edit } from './edit.mjs';

/** Square and without transparent places: each phone cuts its own shape. */
const ICON = 'app/images/icon-1024.png';
const LOGO = 'app/images/LoginPage_Logo.png';
/** The colour of the first page, which follows the picture. */
const GROUND = [0xf3, 0xf6, 0xf9];
/** Seen beside the icon only while a launcher moves it. */
const EDGE = '#17619f';

/** Takes away what the runtime brought, and writes the app's own: each file's text, or the picture that it copies. */
function dress(folder, old, files) {
  for (const name of readdirSync(folder)) if (old.test(name)) rmSync(`${folder}/${name}`, { recursive: true });
  for (const [file, content] of Object.entries(files)) {
    mkdirSync(`${folder}/${file}`.replace(/\/[^/]*$/, ''), { recursive: true });
    if (/^app\//.test(content)) copyFileSync(content, `${folder}/${file}`);
    else writeFileSync(`${folder}/${file}`, content);
  }
}

const androidXml = (element, content) => `<?xml version="1.0" encoding="utf-8"?>
<${element} xmlns:android="http://schemas.android.com/apk/res/android">
    ${content}
</${element}>
`;

/** Launchers show two thirds of an icon's width and height. */
const adaptiveIcon = androidXml(
  'adaptive-icon',
  `<background android:drawable="@color/ic_launcher_background" />
    <foreground><inset android:drawable="@drawable/icon" android:inset="16.7%" /></foreground>`,
);

export const dressAndroid = () =>
  dress('android/app/src/main/res', /^(drawable|mipmap)/, {
    'drawable-nodpi/icon.png': ICON,
    'drawable-xxhdpi/logo.png': LOGO,
    'drawable/splash.xml': androidXml(
      'layer-list',
      `<item android:drawable="@color/splash" />
    <item><bitmap android:gravity="center" android:src="@drawable/logo" /></item>`,
    ),
    'mipmap-anydpi-v26/ic_launcher.xml': adaptiveIcon,
    'mipmap-anydpi-v26/ic_launcher_round.xml': adaptiveIcon,
    'values/ic_launcher_background.xml': androidXml(
      'resources',
      `<color name="ic_launcher_background">${EDGE}</color>
    <color name="splash">#${Buffer.from(GROUND).toString('hex')}</color>`,
    ),
  });

const [red, green, blue] = GROUND.map((part) => (part / 255).toFixed(3));

/** The logo in the middle, whatever the size of its picture. */
const IOS_SPLASH = `<view key="view" contentMode="scaleToFill" id="snD-IY-ifK">
                        <rect key="frame" x="0.0" y="0.0" width="375" height="667"/>
                        <autoresizingMask key="autoresizingMask" widthSizable="YES" heightSizable="YES"/>
                        <subviews>
                            <imageView userInteractionEnabled="NO" contentMode="scaleAspectFit" fixedFrame="YES" image="Splash" translatesAutoresizingMaskIntoConstraints="NO" id="Lg0-Pc-7aQ">
                                <rect key="frame" x="97.5" y="303.5" width="180" height="60"/>
                                <autoresizingMask key="autoresizingMask" flexibleMinX="YES" flexibleMaxX="YES" flexibleMinY="YES" flexibleMaxY="YES"/>
                            </imageView>
                        </subviews>
                        <color key="backgroundColor" red="${red}" green="${green}" blue="${blue}" alpha="1" colorSpace="custom" customColorSpace="sRGB"/>
                    </view>`;

export function dressIos() {
  const app = 'ios/App/App';
  const pictures = { images: [{ idiom: 'universal', filename: 'splash.png' }], info: { author: 'xcode', version: 1 } };
  dress(`${app}/Assets.xcassets/Splash.imageset`, /./, { 'splash.png': LOGO, 'Contents.json': JSON.stringify(pictures, null, 2) });
  dress(`${app}/Assets.xcassets/AppIcon.appiconset`, /\.png$/, { 'AppIcon-512@2x.png': ICON });
  edit(`${app}/Base.lproj/LaunchScreen.storyboard`, [/<imageView key="view"[\s\S]*<\/imageView>/, IOS_SPLASH]);
}

/** Shops take a new version only with a higher number: 1001008 for "1.1.8". */
function versionCode(version) {
  const parts = version.match(/\d+/g) ?? [];
  return [0, 1, 2].reduce((code, part) => code * 1000 + Number(parts[part] ?? 0), 0);
}

const versions = {
  android: (version) => [
    'android/app/build.gradle',
    /versionCode \d+\s+versionName ".*"/,
    `versionCode ${versionCode(version)}\n        versionName "${version}"`,
  ],
  ios: (version) => ['ios/App/App.xcodeproj/project.pbxproj', /MARKETING_VERSION = .*;/g, `MARKETING_VERSION = ${version};`],
};

/** A number that somebody has raised by hand stays as long as the version does. */
export function setVersion(platform, version) {
  const [file, place, instead] = versions[platform](version);
  if (!readFileSync(file, 'utf8').includes(instead.split('\n').at(-1))) edit(file, [place, instead]);
}
