// Copy this file to config.js and fill in the values of your build. Every setting is a global.

// Required: address of the site-code registration service.
var siteCodeUrl = 'https://registration.example.org';
// Required: the app's identifiers in the two stores, for the links to an upgrade.
var appleAppId = '000000000';
var googleAppId = 'org.example.daxelmobile';

// Optional: the app's web pages in the two stores, for users of a tablet. Without them the pages of the identifiers above.
// var appleStoreUrl = 'https://apps.apple.com/app/id000000000';
// var googleStoreUrl = 'https://play.google.com/store/apps/details?id=org.example.daxelmobile';
// Optional: site code that the app registers by itself when none is stored.
// var defaultSiteCode = 'DEMO';
// Optional: address of the voice command server (WebSocket).
// var voiceServerUrl = 'wss://voice.example.org';
// Optional: sender id of the push project. Without it Android phones get no notifications.
// var pushSenderId = '000000000000';
// Optional: base address of the usage service, which is told what users do in the app. Without it nothing is sent.
// var usageServiceUrl = 'https://usage.example.org';
// Optional: public key of the code bundles that sites deliver (docs/site-bundles.md). Without it none is accepted.
// var codeBundlePublicKey = 'MFkw…';
// Optional: address of the privacy statement, which the About dialog links to. Without it the dialog leaves that line out.
// var privacyStatementUrl = 'https://www.example.org/privacy';
// Optional: the link that opens the app in which colleagues write to and call each other. Without it alerts don't offer it.
// var messagingVendorUrl = 'vendor-app://';
// Optional: the same for single vendors, by the keys that sites give them, in lower case.
// var messagingVendorUrls = { vocera: 'vocera-app://' };
