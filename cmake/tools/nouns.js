// Writes the word game's list, one word a line: the common nouns of a Hunspell dictionary in their basic form, as the grammar
// of `az` tells them, and the words of a file of our own.
//
//   node nouns.js <folder of az> <ru_RU.dic> <more nouns> <list>
const fs = require('fs');
const [grammar, dictionary, moreNouns, list] = process.argv.slice(2);
const Az = require(grammar);

// Only what the grammar knows: its guesses by the ending take verbs and abbreviations for nouns.
const readings = word => Az.Morph(word, {typos: 0, stutter: 0, ignoreCase: true, parsers: ['Dictionary']}).map(({tag}) => tag);
const isCommonNoun = tag => tag.NOUN && !tag.Name && !tag.Surn && !tag.Patr && !tag.Geox && !tag.Orgn && !tag.Abbr;
const isBasicForm = tag => isCommonNoun(tag) && tag.nomn && (tag.sing || tag.Pltm);
const isSpelled = word => /^[а-я]{2,15}$/.test(word);

// These flags of Hunspell decline a noun from its basic form; H also marks other cases: лапшой, выдачей.
const isDeclined = (word, flags) => /[FGIJKN]/.test(flags) || (flags.includes('H') && !word.endsWith('й'));

function nounsOf(entry) {
    const [word, flags = ''] = entry.trim().replace(/ё/g, 'е').split('/');
    if (!isSpelled(word))
        return [];
    const tags = readings(word);
    // A noun that was an adjective has no entry beside it: столовая, мороженое.
    const nouns = !/[ыио]й$/.test(word) ? [] : ['ая', 'яя', 'ое', 'ее', 'ые', 'ие']
        .map(ending => word.slice(0, -2) + ending).filter(form => readings(form).some(isBasicForm));
    // Nor has a plural with a meaning of its own beside its singular: часы, духи.
    if (tags.some(isBasicForm) || (isDeclined(word, flags) && tags.every(isCommonNoun)))
        nouns.push(word, ...[word + 'ы', word + 'и'].filter(plural => readings(plural).some(tag => isBasicForm(tag) && tag.Pltm)));
    return nouns;
}

Az.Morph.init(grammar + '/dicts', error => {
    if (error)
        throw error;
    const nouns = fs.readFileSync(dictionary, 'utf8').split('\n').slice(1).flatMap(nounsOf);
    if (nouns.length === 0)
        throw new Error(`${dictionary} has no nouns in UTF-8`);
    const more = fs.readFileSync(moreNouns, 'utf8').replace(/#.*/g, '').replace(/ё/g, 'е').split(/\s+/);
    fs.writeFileSync(list, [...new Set([...nouns, ...more.filter(isSpelled)])].sort().join('\n') + '\n');
});
