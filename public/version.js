// The version of the installed app. Sites compare it with the versions they allow.
var appVersion = '4.10.0';
