// Writes the word game's list: those words of a Hunspell dictionary that the grammar of `az` knows as common nouns in their
// basic form, one a line.
//
//   node nouns.js <folder of az> <ru_RU.dic> <list>
const fs = require('fs');
const [grammar, dictionary, list] = process.argv.slice(2);
const Az = require(grammar);

// Only what the grammar knows: its guesses by the ending take verbs and abbreviations for nouns.
const readings = word => Az.Morph(word, {typos: 0, stutter: 0, ignoreCase: true, parsers: ['Dictionary']}).map(({tag}) => tag);
const isCommonNoun = tag => tag.NOUN && tag.nomn && !tag.Name && !tag.Surn && !tag.Patr && !tag.Geox && !tag.Orgn && !tag.Abbr;
const alsoPlayed = ['деньги', 'дети', 'люди'];                      // to the grammar, forms of other words

function nounsOf(entry) {
    const word = entry.split('/')[0].trim().replace(/ё/g, 'е');
    if (!/^[а-я]{2,15}$/.test(word) || !readings(word).some(tag => isCommonNoun(tag) && (tag.sing || tag.Pltm)))
        return [];
    // A plural with a meaning of its own has no entry beside its singular: часы, духи.
    return [word, ...[word + 'ы', word + 'и'].filter(plural => readings(plural).some(tag => isCommonNoun(tag) && tag.Pltm))];
}

Az.Morph.init(grammar + '/dicts', error => {
    if (error)
        throw error;
    const words = new Set(fs.readFileSync(dictionary, 'utf8').split('\n').slice(1).flatMap(nounsOf));
    if (words.size === 0)
        throw new Error(`${dictionary} has no nouns in UTF-8`);
    fs.writeFileSync(list, [...words, ...alsoPlayed].sort().join('\n') + '\n');
});
